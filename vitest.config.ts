import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          // Some start programs of their own, on machines that are busy with other things.
          testTimeout: 20_000,
          expect: { poll: { timeout: 10_000 } },
          include: ['{shared,bridge,service,desktop,page,practice,scripts}/**/*.test.{ts,tsx}'],
        },
      },
      {
        test: {
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 120_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 20_000 } },
          maxWorkers: 3,
        },
      },
    ],
  },
});
