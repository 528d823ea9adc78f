import { defineConfig } from 'vitest/config';

// Les règles, le serveur et le travailleur de service s'essaient sans navigateur ni cadriciel ; le reste passe par « ng test ».
export default defineConfig({
  test: {
    include: [
      'commun/src/lib/regles/**/*.spec.ts',
      'serveur/**/*.spec.ts',
      'web/travailleur/**/*.spec.ts',
    ],
    environment: 'node',
    env: { TZ: 'Africa/Dakar' },
    globals: true,
  },
});
