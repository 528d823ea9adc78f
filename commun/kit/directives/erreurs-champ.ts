import { espacesInsecables } from '../typographie';
import { sansAnimation } from './mouvement';

export interface ErreurChamp {
  /** Id de l'élément du champ. */
  id: string;
  message: string;
}

// Ce qui réunit un champ et son libellé : le message se pose dedans, sous le champ.
const CONTENANTS = '.ac-champ, .champ, .w-champ, .t-champ, .chp, label, form, fieldset';

/** Marque un champ faux, avec son message dessous, jusqu'à la prochaine saisie. Faux s'il manque. */
export function marquerChampFaux(
  champ: string | HTMLElement,
  message = '',
  portee: ParentNode = document,
): boolean {
  const element = trouver(champ, portee);
  if (!element?.isConnected) return false;
  effacerErreurChamp(element);
  if (message) poserMessage(element, message);
  element.setAttribute('aria-invalid', 'true');
  element.classList.add('w-champ-faux');
  void element.offsetWidth; // sans nouvelle mise en place, une seconde secousse ne partirait pas
  element.classList.add('w-tremble');
  element.addEventListener('animationend', () => element.classList.remove('w-tremble'), {
    once: true,
  });
  const effacer = () => effacerErreurChamp(element);
  element.addEventListener('input', effacer, { once: true });
  element.addEventListener('change', effacer, { once: true });
  return true;
}

/** Marque chaque champ, mène la personne au premier, et rend les erreurs dont le champ manque. */
export function marquerErreurs(
  erreurs: readonly ErreurChamp[],
  portee: ParentNode = document,
): ErreurChamp[] {
  const absents = erreurs.filter(({ id, message }) => !marquerChampFaux(id, message, portee));
  const premiere = erreurs.find((erreur) => !absents.includes(erreur));
  const champ = premiere && trouver(premiere.id, portee);
  champ?.focus({ preventScroll: true });
  champ?.scrollIntoView({ block: 'center', behavior: sansAnimation() ? 'instant' : 'smooth' });
  return absents;
}

export function effacerErreurChamp(champ: HTMLElement): void {
  champ.classList.remove('w-champ-faux', 'w-tremble');
  champ.removeAttribute('aria-invalid');
  const id = idMessage(champ);
  const aides = (champ.getAttribute('aria-describedby') ?? '').split(' ');
  if (aides.includes(id))
    decrire(
      champ,
      aides.filter((aide) => aide !== id),
    );
  document.getElementById(id)?.remove();
}

function trouver(champ: string | HTMLElement, portee: ParentNode): HTMLElement | null {
  return typeof champ === 'string' ? portee.querySelector(`#${CSS.escape(champ)}`) : champ;
}

const idMessage = (champ: HTMLElement): string => `${champ.id || 'champ'}-err`;

function poserMessage(champ: HTMLElement, message: string): void {
  const ligne = document.createElement('p');
  ligne.id = idMessage(champ);
  ligne.className = 'w-msg-champ';
  ligne.setAttribute('role', 'alert');
  ligne.textContent = espacesInsecables(message);

  const parent = champ.parentElement;
  const enveloppe = parent && !parent.matches(CONTENANTS) && parent.childElementCount > 1;
  (enveloppe ? parent : champ).after(ligne);
  // L'aide que le champ avait déjà reste lue avec son erreur.
  decrire(champ, [champ.getAttribute('aria-describedby') ?? '', ligne.id]);
}

function decrire(champ: HTMLElement, ids: string[]): void {
  const liste = ids.filter(Boolean).join(' ');
  if (liste) champ.setAttribute('aria-describedby', liste);
  else champ.removeAttribute('aria-describedby');
}
