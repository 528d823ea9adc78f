/** Une fiche sans champ : rien à envoyer, ou rien à lire dans la réponse. */
export type Rien = Record<never, never>;

/** Une action qui ne change rien : elle se redemande sans précaution. */
export type Lecture<Envoi, Reponse> = [Envoi, Reponse, 'lecture'];
