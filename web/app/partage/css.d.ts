/** Une feuille importée avec `{ loader: 'text' }` : son texte. */
declare module '*.css' {
  const regles: string;
  export default regles;
}
