import { defineConfig } from 'vitest/config';

// The device runs as in Node; views take their browser form.
const extensions = ['.node.ts', '.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json'];
const unit = { setupFiles: ['tests/setup.ts'], restoreMocks: true, testTimeout: 60_000 };

export default defineConfig({
  esbuild: { jsx: 'automatic' },
  resolve: {
    extensions,
    mainFields: ['module', 'main'],
    alias: [{ find: /^react-native$/, replacement: 'react-native-web/dist/cjs/index.js' }],
  },
  test: {
    projects: [
      { extends: true, test: { ...unit, name: 'rules', include: ['{packages,apps,tools}/**/*.test.ts'] } },
      {
        extends: true,
        test: {
          ...unit,
          name: 'screens',
          include: ['{packages,apps}/**/*.test.tsx'],
          setupFiles: ['tests/setup.ts', 'tests/setup-screens.ts'],
          environment: 'jsdom',
          pool: 'vmThreads',
          // Loaded by Node, user-event gets a second copy of the DOM library, whose events bypass React's `act`.
          server: { deps: { inline: [/@testing-library/, /@react-navigation/, /@stripe/, /react-native-(?!web)/] } },
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['tests/browser/**/*.test.ts'],
          globalSetup: ['tests/browser/support/build-once.mjs'],
          testTimeout: 180_000,
          hookTimeout: 90_000,
        },
      },
    ],
  },
});
