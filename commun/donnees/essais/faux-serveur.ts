import type { Champs, OperationEcriture } from '@commun/regles/documents';

export interface Demande {
  chemin: string;
  corps: Champs;
  jeton: string | null;
}

/** Statut et corps d'une réponse ; `null` : le réseau manque. */
export type Reponse = [statut: number, corps: unknown] | null;

/** Le serveur vu par `fetch` : une réponse par chemin, un succès vide sinon, et ce qui fut demandé. */
export class FauxServeur {
  readonly demandes: Demande[] = [];
  readonly reponses: Record<string, (corps: Champs) => Reponse | Promise<Reponse>> = {};

  readonly fetch = async (adresse: string, requete: RequestInit): Promise<Response> => {
    const chemin = adresse.replace(/^\/(api|\.netlify\/functions)\//, '');
    const corps = JSON.parse((requete.body as string | null) ?? '{}') as Champs;
    const jeton = new Headers(requete.headers).get('Authorization')?.slice(7) ?? null;
    this.demandes.push({ chemin, corps, jeton });
    const repondre = this.reponses[chemin] ?? ((): Reponse => [200, {}]);
    const reponse = await repondre(corps);
    if (!reponse) throw new TypeError('réseau');
    const [statut, recu] = reponse;
    return new Response(typeof recu === 'string' ? recu : JSON.stringify(recu), { status: statut });
  };

  /** Les écritures reçues, à plat. */
  get ecritures(): (OperationEcriture & { jeton: string | null })[] {
    return this.demandes
      .filter((d) => d.chemin === 'bd/ecrire')
      .flatMap(({ corps, jeton }) =>
        (corps['ops'] as OperationEcriture[]).map((op) => ({ ...op, jeton })),
      );
  }

  /** Les abonnements au flux, à plat. */
  get abonnements(): Champs[] {
    return this.demandes
      .filter((d) => d.chemin === 'flux/abonner')
      .flatMap(({ corps }) => (corps['demandes'] as Champs[] | undefined) ?? [corps]);
  }

  chemins(): string[] {
    return this.demandes.map((d) => d.chemin);
  }
}
