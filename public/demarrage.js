// Avant la première image : quel voile couvre la page pendant que l'application démarre.
// Script du site, et non en ligne : la politique de sécurité n'accepte que ceux-là.
(() => {
  const racine = document.documentElement;
  const lire = (magasin, cle) => {
    try {
      return window[magasin].getItem(cle);
    } catch {
      return null;
    }
  };
  const poser = (magasin, cle, valeur) => {
    try {
      if (valeur === null) window[magasin].removeItem(cle);
      else window[magasin].setItem(cle, valeur);
    } catch {
      // Stockage refusé : la page se passe de cette mémoire.
    }
  };

  // Animation d'ouverture : au premier affichage d'un onglet, jamais à un rechargement.
  try {
    const vue = sessionStorage.getItem('wonsara_intro_vue');
    if (!vue && !matchMedia('(prefers-reduced-motion: reduce)').matches) {
      racine.classList.add('intro');
    }
  } catch {
    // Sans mémoire d'onglet, elle rejouerait à chaque page : on s'en passe.
  }
  poser('sessionStorage', 'wonsara_intro_vue', '1');

  /** Montre le voile d'attente tout de suite, et encore après le rechargement qui vient. */
  window.wonsaraPatienter = () => {
    racine.classList.add('patienter');
    poser('sessionStorage', 'wonsara_patienter', '1');
  };

  // La page précédente donnait signe de vie il y a moins de 2 minutes : elle n'a pas été fermée.
  const plantage = () => {
    const marque = lire('sessionStorage', 'wonsara_vivant');
    if (!marque) return false;
    try {
      const { vu } = JSON.parse(marque);
      return !vu || Date.now() - vu <= 120_000;
    } catch {
      return true;
    }
  };
  const attendre = plantage() || lire('sessionStorage', 'wonsara_patienter') !== null;
  poser('sessionStorage', 'wonsara_patienter', null);
  const session = lire('sessionStorage', 'wonsara_session') || lire('localStorage', 'wonsara_session');
  if (attendre) racine.classList.add('patienter');
  else if (session) racine.classList.add('reprise');

  // Qui est connecté retourne dans son espace : son code se demande avec l'application, pas après elle.
  try {
    const espace = JSON.parse(session)?.role === 'membre' ? 'm' : 'g';
    const fichiers = document.currentScript.dataset[espace];
    if (session && fichiers && /^\/([gm](\/.*)?)?$/.test(location.pathname)) {
      for (const fichier of fichiers.split(' ')) {
        const lien = document.createElement('link');
        lien.rel = 'modulepreload';
        lien.href = fichier;
        document.head.append(lien);
      }
    }
  } catch {
    // L'application le demandera elle-même.
  }

  // Sous l'animation d'ouverture, personne ne lit encore : le code passe avant les polices, et avant la
  // feuille globale qui les demande.
  const premiereVisite = racine.classList.contains('intro') && !session && !attendre;
  const habiller = new Promise((suite) => {
    if (premiereVisite) document.addEventListener('DOMContentLoaded', suite);
    else suite();
  });
  habiller.then(() => {
    for (const police of ['inter', 'baloo-2']) {
      const lien = document.createElement('link');
      Object.assign(lien, { rel: 'preload', as: 'font', type: 'font/woff2', crossOrigin: '' });
      lien.href = `polices/${police}.woff2`;
      document.head.append(lien);
    }
  });

  // L'invitation du navigateur à installer l'application attend que la personne la demande.
  window.invitationInstall = null;
  addEventListener('beforeinstallprompt', (e) => {
    e.preventDefault();
    window.invitationInstall = e;
  });
  addEventListener('appinstalled', () => {
    window.invitationInstall = null;
    poser('localStorage', 'dunevarosi_guide_vu', '1');
  });

  // L'application installée porte le logo du dernier groupe ouvert ; à faire avant que le
  // navigateur ne lise le manifeste.
  const groupe = lire('localStorage', 'dunevarosi_icone');
  const natif = () => {
    try {
      return window.pontNatif?.natif() === true;
    } catch {
      return false;
    }
  };
  if (
    groupe &&
    /^[\w-]{1,64}$/.test(groupe) &&
    /^https?:$/.test(location.protocol) &&
    !['localhost', '127.0.0.1', '[::1]'].includes(location.hostname) &&
    !natif()
  ) {
    const pointer = (selecteur, adresse) =>
      document.querySelector(selecteur)?.setAttribute('href', adresse);
    const logo = `/.netlify/functions/logo-groupe?g=${groupe}&t=192`;
    pointer('link[rel="manifest"]', `/.netlify/functions/manifest?g=${groupe}`);
    pointer('link[rel="apple-touch-icon"]', logo);
    pointer('link[rel="icon"]', logo);
  }

  // La feuille globale arrive sans bloquer la première image, puis vaut pour tous les médias.
  document.addEventListener(
    'load',
    ({ target }) => {
      if (target instanceof HTMLLinkElement && target.hasAttribute('data-differe')) {
        habiller.then(() => (target.media = 'all'));
      }
    },
    true,
  );

  // Elle manque : un seul nouvel essai, sous une autre adresse.
  document.addEventListener(
    'error',
    ({ target: lien }) => {
      if (
        !(lien instanceof HTMLLinkElement) ||
        lien.rel !== 'stylesheet' ||
        lien.hasAttribute('data-reessai') ||
        !/\/styles-[A-Za-z0-9]+\.css(\?.*)?$/.test(lien.href)
      ) {
        return;
      }
      setTimeout(() => {
        const essai = document.createElement('link');
        essai.rel = 'stylesheet';
        essai.setAttribute('data-reessai', '1');
        essai.href = `${lien.href.split('?')[0]}?r=${Date.now()}`;
        lien.after(essai);
      }, 2500);
    },
    true,
  );

  // Ni zoom à deux doigts, ni aperçu de lien à l'appui long ; les champs gardent copier et coller.
  const annuler = (e) => e.preventDefault();
  for (const geste of ['gesturestart', 'gesturechange', 'gestureend']) {
    document.addEventListener(geste, annuler, { passive: false });
  }
  document.addEventListener(
    'touchmove',
    (e) => {
      if (e.touches.length > 1 && e.cancelable) e.preventDefault();
    },
    { passive: false },
  );
  document.addEventListener(
    'contextmenu',
    (e) => {
      const cible = e.target instanceof Element ? e.target : null;
      if (!cible || cible.closest('input, textarea, [contenteditable]:not([contenteditable="false"])')) {
        return;
      }
      if (cible.closest('a[href], img') && matchMedia('(pointer: coarse)').matches) {
        e.preventDefault();
      }
    },
    true,
  );
})();
