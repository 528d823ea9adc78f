// Les mots que plusieurs lectures partagent, tels que `Phrase.lire` les sépare : « s'il » y est « s il ».

/** Ce qu'on dit autour d'une demande, et qui n'en change rien. */
export const POLI =
  '(?:(?:as? |a)?s*alaa?m(?:o?u)?|m?al[ae][iy]?k(?:ou|u)m|bonjour|bjr|bonsoir|salut|slt|allo|hello|tuvo|ok|okay|oui|d accord|' +
  'merci|beaucoup|bcp|svp|stp|s il (?:te|vous) plait|alors|donc|euh|bon|voila|hein|ah|oh|cool|pardon|excusez? moi|jerejef|nanga def|waaw?|inchallah|alhamdoulillah)';

/** Dit seul, il laisse la demande d'avant. */
const LAISSER =
  '(?:laissez? tomber|c est (?:bon|tout|rien)|parfait|super|bien|rien|non|annulez?|arretez?|oubliez?|stop|tant pis|plus tard|attend[sez]*|(?:un|une) (?:instant|moment|minute|seconde)|pas (?:grave|besoin)|ca va|aide(?:z)? moi|(?:tu peux|vous pouvez) (?:m aider|faire quoi)|que (?:sais|peux) tu faire)';

export const RIEN_DEMANDE = new RegExp(`^(?:(?:${POLI}|${LAISSER})(?: |$))+$`);

export const DEBUT = `^(?:${POLI} )*`;
export const FIN = `(?: ${POLI})*$`;

export const NOTER = '(?:(?:enregistre|note|ajoute|marque)[rz]?|mets|inscri(?:s|re|vez))';

/** « Peux-tu noter… ? » demande de noter : ce n'est pas une question. */
export const REQUETE = new RegExp(
  `^\\W*(?:\\w+\\W+)?(?:(?:tu peux|vous pouvez|peu[xt][ -]tu|pouvez[ -]vous|je (?:veux|voudrais|souhaite)|j'aimerais|il faut|merci de|veuillez) )(?:m'|nous |me )?(?=${NOTER}\\b)`,
);

/** « Tu peux me dire qui… », « dis-moi si… », « donne-moi le solde » : une question suit. */
export const SAVOIR = new RegExp(
  `^\\W*(?:${POLI}\\W+)*(?:(?:est-ce que )?(?:tu peux|vous pouvez|peu[xt][ -]tu|pouvez[ -]vous|je (?:veux|voudrais)|j'aimerais) )?(?:(?:me|nous) (?:dire|donner|montrer)|savoir|voir|(?:dis|dites|donnez?|montrez?)[ -]moi) (?:si )?`,
);
