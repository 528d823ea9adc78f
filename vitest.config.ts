import { defineConfig } from 'vitest/config';

// Les règles et le serveur s'essaient sans navigateur ni cadriciel ; le reste passe par « ng test ».
export default defineConfig({
  test: {
    include: ['commun/src/lib/regles/**/*.spec.ts', 'serveur/**/*.spec.ts'],
    environment: 'node',
    env: { TZ: 'Africa/Dakar' },
    globals: true,
  },
});
