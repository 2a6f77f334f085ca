import { readdirSync, readFileSync } from 'node:fs';
import { configDefaults, defineConfig } from 'vitest/config';
import { rooms } from './tools/rooms.mjs';

// The device runs as in Node; views take their browser form.
const extensions = ['.node.ts', '.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json'];
const unit = { setupFiles: ['tests/setup.ts'], restoreMocks: true, testTimeout: 300_000 };

// Loading the rooms takes longer than most plain tests, so test files share what is loaded, and with it what a test leaves
// in memory. These rooms' tests may still leave something behind.
const roomsApart = ['api', 'demo', 'device', 'register'];
const sharingFolders = [
  ...rooms.filter((room) => !roomsApart.includes(room)).map((room) => `packages/${room}/src`),
  'apps/mobile/src',
  'tools/test-service',
];
const sharing = sharingFolders.flatMap((folder) =>
  readdirSync(new URL(folder, import.meta.url), { recursive: true })
    .map((file) => `${folder}/${file.replaceAll('\\', '/')}`)
    .filter((file) => file.endsWith('.test.ts'))
    // One that replaces a module needs its own.
    .filter((file) => !readFileSync(new URL(file, import.meta.url), 'utf8').includes('vi.mock(')),
);

export default defineConfig({
  esbuild: { jsx: 'automatic' },
  resolve: {
    extensions,
    mainFields: ['module', 'main'],
    alias: [{ find: /^react-native$/, replacement: 'react-native-web/dist/cjs/index.js' }],
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          ...unit,
          name: 'sharing',
          include: sharing,
          isolate: false,
          setupFiles: ['tests/setup.ts', 'tests/setup-sharing.ts'],
          unstubEnvs: true,
          unstubGlobals: true,
        },
      },
      {
        extends: true,
        test: {
          ...unit,
          name: 'rules',
          include: ['{packages,apps,tools}/**/*.test.ts'],
          exclude: [...configDefaults.exclude, ...sharing],
        },
      },
      {
        extends: true,
        test: {
          ...unit,
          name: 'screens',
          include: ['{packages,apps,tools}/**/*.test.tsx'],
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
