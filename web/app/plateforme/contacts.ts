import { telephonesDistincts } from '@commun/regles/personnes/telephone';

/** Le carnet d'adresses que certains navigateurs prêtent, un contact à la fois. */
interface CarnetContacts {
  select?(proprietes: string[], options: { multiple: boolean }): Promise<unknown>;
}

export interface ChoixContact {
  choisi: boolean;
  /** Au plus 5, sans doublon ; vide quand le contact n'en a pas. */
  numeros: string[];
}

const carnet = () => (navigator as Navigator & { contacts?: CarnetContacts }).contacts;

export function contactsDisponibles(): boolean {
  return typeof carnet()?.select === 'function';
}

/** Fait choisir un contact ; renoncer ou refuser ne choisit rien. */
export async function choisirContact(): Promise<ChoixContact> {
  try {
    const contacts = await carnet()?.select?.(['tel'], { multiple: false });
    const choisi = Array.isArray(contacts) && contacts.length > 0;
    return { choisi, numeros: telephonesDistincts(contacts) };
  } catch {
    return { choisi: false, numeros: [] };
  }
}
