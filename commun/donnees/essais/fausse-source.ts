/** Une source d'événements que l'essai tient à la place du serveur. */
export class FausseSource {
  static toutes: FausseSource[] = [];
  /** La dernière ouverte. */
  static get derniere(): FausseSource {
    return this.toutes.at(-1)!;
  }

  readonly url: string;
  fermee = false;
  onerror: () => void = () => undefined;
  private readonly surs: Record<string, (e: { data: string }) => void> = {};

  constructor(url: string) {
    this.url = url;
    FausseSource.toutes.push(this);
  }

  addEventListener(type: string, sur: (e: { data: string }) => void): void {
    this.surs[type] = sur;
  }

  close(): void {
    this.fermee = true;
  }

  emettre(type: string, donnees?: unknown): void {
    this.surs[type]?.({ data: JSON.stringify(donnees) });
  }
}
