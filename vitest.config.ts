import { defineConfig } from 'vitest/config';

// Les règles, le serveur et le travailleur de service s'essaient sans navigateur ni cadriciel ; le reste passe par « ng test ».
export default defineConfig({
  test: {
    include: ['commun/regles/**/*.spec.ts', 'serveur/**/*.spec.ts', 'web/travailleur/**/*.spec.ts'],
    environment: 'node',
    env: { TZ: 'Africa/Dakar' },
    globals: true,
    // Un seul contexte pour tous : chaque fichier d'essais défait ce qu'il change. Dix secondes au lieu de soixante.
    isolate: false,
    // Un plafond : hacher un mot de passe prend du temps sur une machine chargée.
    testTimeout: 30_000,
  },
});
