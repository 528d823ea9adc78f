// Fin de l'animation d'ouverture et des voiles, même si l'application ne démarre jamais.
// Un navigateur de 2016 doit pouvoir le lire en entier : c'est ici qu'il apprend qu'il est trop ancien.
(() => {
  const racine = document.documentElement;
  // Sans les couches de la feuille de style, la page resterait vide, ou nue.
  if (!('CSSLayerBlockRule' in window)) {
    racine.className = '';
    const dire =
      '<p class="sans-scripts" role="alert">Ce navigateur est trop ancien pour Wonsara : mettez-le à jour, puis rechargez la page.</p>';
    document.body.insertAdjacentHTML('afterbegin', dire);
    return;
  }
  setTimeout(() => racine.classList.remove('reprise'), 10000);

  // Ce fichier se lit avant le bouton, plus bas dans la page : le clic s'écoute sur le document.
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element) || !target.closest('#patienterRecharger')) return;
    try {
      sessionStorage.setItem('wonsara_patienter', '1');
      // Un rechargement demandé n'est pas un plantage.
      sessionStorage.removeItem('wonsara_vivant');
    } catch (_) {
      // Sans mémoire, la page se recharge sans voile.
    }
    location.reload();
  });

  // L'attente dure : proposer de recharger. L'observateur lit les classes sans jamais les écrire,
  // sinon il se réveillerait lui-même sans fin.
  let attente;
  const surveiller = () => {
    const patiente = racine.classList.contains('patienter');
    if (patiente && attente === undefined) {
      attente = setTimeout(() => {
        attente = undefined;
        if (racine.classList.contains('patienter')) racine.classList.add('patienter-long');
      }, 12000);
    } else if (!patiente && attente !== undefined) {
      clearTimeout(attente);
      attente = undefined;
    }
  };
  new MutationObserver(surveiller).observe(racine, { attributeFilter: ['class'] });
  surveiller();

  const anime = document.getElementById('introApp');
  if (!anime) return;
  let filet;
  const finir = () => {
    clearTimeout(filet);
    racine.classList.remove('intro');
    anime.classList.remove('fin');
  };
  const jouer = () => {
    anime.classList.remove('fin');
    racine.classList.add('intro');
    clearTimeout(filet);
    filet = setTimeout(finir, 4600);
  };
  // Les animations des enfants remontent aussi : seule celle du calque compte.
  anime.addEventListener('animationend', (e) => {
    if (e.target === anime) finir();
  });
  anime.addEventListener('click', () => {
    anime.classList.add('fin');
    setTimeout(finir, 320);
  });

  /** Rejoue l'animation, quand l'application se verrouille. */
  window.wonsaraIntro = () => {
    if (racine.classList.contains('intro')) return;
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    jouer();
  };
  if (racine.classList.contains('intro')) jouer();
})();
