import { signal } from '@angular/core';
import { choisirContact, contactsDisponibles } from '../../plateforme/contacts';

/** Le numéro pris dans le carnet d'adresses de l'appareil. */
export class ContactImporte {
  readonly disponible = contactsDisponibles();
  /** Les numéros d'un contact qui en a plusieurs : la personne choisit. */
  readonly numeros = signal<readonly string[]>([]);
  readonly avis = signal('');
  private readonly importer: (numero: string) => void;

  constructor(importer: (numero: string) => void) {
    this.importer = importer;
  }

  async demander(): Promise<void> {
    this.numeros.set([]);
    this.avis.set('');
    const { choisi, numeros } = await choisirContact();
    if (!choisi) return;
    const [seul, autre] = numeros;
    if (!seul) this.avis.set("Ce contact n'a pas de numéro de téléphone.");
    else if (autre) this.numeros.set(numeros);
    else this.importer(seul);
  }

  prendre(numero: string): void {
    this.numeros.set([]);
    this.importer(numero);
  }
}
