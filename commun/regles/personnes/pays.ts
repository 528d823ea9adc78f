/** Un pays et son indicatif téléphonique, chiffres seuls. */
export interface Pays {
  /**
   * Display name, accents kept: everything before the entry's last colon. It can hold a comma, as
   * in "La Réunion, Mayotte".
   */
  n: string;
  /**
   * Kept as text, without a plus sign. It does not identify a country: Canada and États-Unis both
   * hold 1, Kazakhstan and Russie both hold 7, so a search by code can match two entries, and
   * `find` would return the first in list order.
   */
  c: string;
}

// Un seul texte : bien plus léger à charger que 180 fiches. Une virgule suivie d'un blanc
// appartient au nom.
const LISTE =
  'Sénégal:221,Afghanistan:93,Afrique du Sud:27,Albanie:355,Algérie:213,Allemagne:49,' +
  'Andorre:376,Angola:244,Arabie saoudite:966,Argentine:54,Arménie:374,Australie:61,' +
  'Autriche:43,Azerbaïdjan:994,Bahreïn:973,Bangladesh:880,Belgique:32,Belize:501,Bénin:229,' +
  'Bhoutan:975,Biélorussie:375,Bolivie:591,Bosnie-Herzégovine:387,Botswana:267,Brésil:55,' +
  'Brunei:673,Bulgarie:359,Burkina Faso:226,Burundi:257,Cambodge:855,Cameroun:237,Canada:1,' +
  'Cap-Vert:238,Centrafrique:236,Chili:56,Chine:86,Chypre:357,Colombie:57,Comores:269,' +
  "Congo:242,Congo (RDC):243,Corée du Sud:82,Costa Rica:506,Côte d'Ivoire:225,Croatie:385," +
  'Cuba:53,Danemark:45,Djibouti:253,Égypte:20,Émirats arabes unis:971,Équateur:593,' +
  'Érythrée:291,Espagne:34,Estonie:372,Eswatini:268,États-Unis:1,Éthiopie:251,Fidji:679,' +
  'Finlande:358,France:33,Gabon:241,Gambie:220,Géorgie:995,Ghana:233,Grèce:30,' +
  'Guadeloupe:590,Guatemala:502,Guinée:224,Guinée équatoriale:240,Guinée-Bissau:245,' +
  'Guyana:592,Guyane française:594,Haïti:509,Honduras:504,Hong Kong:852,Hongrie:36,Inde:91,' +
  'Indonésie:62,Irak:964,Iran:98,Irlande:353,Islande:354,Israël:972,Italie:39,Japon:81,' +
  'Jordanie:962,Kazakhstan:7,Kenya:254,Kirghizistan:996,Kosovo:383,Koweït:965,' +
  'La Réunion, Mayotte:262,Laos:856,Lesotho:266,Lettonie:371,Liban:961,Liberia:231,' +
  'Libye:218,Liechtenstein:423,Lituanie:370,Luxembourg:352,Macédoine du Nord:389,' +
  'Madagascar:261,Malaisie:60,Malawi:265,Maldives:960,Mali:223,Malte:356,Maroc:212,' +
  'Martinique:596,Maurice:230,Mauritanie:222,Mexique:52,Moldavie:373,Monaco:377,' +
  'Mongolie:976,Monténégro:382,Mozambique:258,Myanmar:95,Namibie:264,Népal:977,' +
  'Nicaragua:505,Niger:227,Nigeria:234,Norvège:47,Nouvelle-Calédonie:687,' +
  'Nouvelle-Zélande:64,Oman:968,Ouganda:256,Ouzbékistan:998,Pakistan:92,Palestine:970,' +
  'Panama:507,Papouasie-Nouvelle-Guinée:675,Paraguay:595,Pays-Bas:31,Pérou:51,' +
  'Philippines:63,Pologne:48,Polynésie française:689,Portugal:351,Qatar:974,' +
  'République tchèque:420,Roumanie:40,Royaume-Uni:44,Russie:7,Rwanda:250,Saint-Marin:378,' +
  'Salvador:503,Sao Tomé-et-Principe:239,Serbie:381,Seychelles:248,Sierra Leone:232,' +
  'Singapour:65,Slovaquie:421,Slovénie:386,Somalie:252,Soudan:249,Soudan du Sud:211,' +
  'Sri Lanka:94,Suède:46,Suisse:41,Suriname:597,Syrie:963,Tadjikistan:992,Taïwan:886,' +
  'Tanzanie:255,Tchad:235,Thaïlande:66,Togo:228,Tunisie:216,Turkménistan:993,Turquie:90,' +
  'Ukraine:380,Uruguay:598,Venezuela:58,Viêt Nam:84,Yémen:967,Zambie:260,Zimbabwe:263';

/** Le Sénégal d'abord, puis par nom. */
export const PAYS: readonly Pays[] = LISTE.split(/,(?! )/).map((paire) => {
  // The split cuts only at commas with no space after them, so "La Réunion, Mayotte:262" arrives
  // here whole. An entry needs its colon: without one `lastIndexOf` gives -1, the name loses its
  // last letter and the code becomes the whole text.
  const coupe = paire.lastIndexOf(':');
  // For "Sénégal:221" the colon is at 7: `slice(0, 7)` gives the name and `slice(8)` gives "221";
  // the + 1 leaves the colon out of the code.
  return { n: paire.slice(0, coupe), c: paire.slice(coupe + 1) };
});
