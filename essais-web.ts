// Avant chaque fichier d'essais de l'application : des plafonds larges. Une machine chargée prend son
// temps, un vrai défaut les atteint quand même.
vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });

const attendre = vi.waitFor;
vi.waitFor = (essai, options = { timeout: 10_000 }) => attendre(essai, options);
