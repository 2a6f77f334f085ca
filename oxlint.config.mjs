/*
 * Turns the ordered lists of rooms and areas into lint rules under which code imports only from
 * what stands before it in its list, and not from inside another's source. Rooms are recognised by
 * package name, areas by counting `../`. The exported config joins both sets of overrides to the
 * rules for the whole repository.
 */
import { areas, pureRooms, rooms, viewlessRooms } from './tools/rooms.mjs';

const throughTheDoor = [
  {
    regex: '^@brivel/[^/]+/src(/|$)',
    message: "Import from the room's index; export the name there if it is meant for others.",
  },
  {
    regex: `(^|/)\\.\\./(packages/|apps/|(${rooms.join('|')})/src(/|$))`,
    message: 'Import another room by its name (@brivel/…), not by a path.',
  },
];

const roomRules = rooms.map((room, index) => ({
  files: [`packages/${room}/**`],
  rules: {
    'no-restricted-imports': [
      'error',
      {
        patterns: [
          ...throughTheDoor,
          {
            regex: `^@brivel/(${[...rooms.slice(index), 'mobile'].join('|')})(/|$)`,
            message: `${room} may import only the rooms before it in tools/rooms.mjs. Have the app's entry hand the rest in.`,
          },
          ...(pureRooms.includes(room)
            ? [
                {
                  regex: '^(@brivel/(device|core)|react|react-native)$',
                  message: `${room} is pure: let the caller pass it.`,
                },
              ]
            : []),
          ...(viewlessRooms.includes(room)
            ? [
                {
                  regex: '^(@brivel/ui|react-native(-.+)?)$',
                  message: `${room} has no view. Toasts and failure texts are in @brivel/ui/messages.`,
                },
              ]
            : []),
        ],
      },
    ],
  },
}));

/**
 * A file more than five folders below its area matches none of the globs built from this list.
 */
const FOLDER_DEPTHS = [0, 1, 2, 3, 4, 5];

// A folder inside an area may bear another area's name, so only the count of `../` tells that an import leaves its own.
const areaRules = areas.flatMap((area, index) =>
  FOLDER_DEPTHS.map((depth) => {
    // A file directly in an area is one `../` away from the app folder. At depth 2 it takes three,
    // so the expression begins with `^(\.\./){3}`.
    const toApp = `^(\\.\\./){${depth + 1}}`;
    // With areas a, b and c, a file directly in b may import `../a`. The second pattern refuses
    // `../b` and `../c`, the third `../a/list`, which goes past the index.
    const patterns = [
      ...throughTheDoor,
      {
        regex: `${toApp}(${[...areas.slice(index), 'app', '\\.\\./app', '\\.\\./shared-index'].join('|')})(/|$)`,
        message: `${area} may import only the areas before it in tools/rooms.mjs. Reach a later one by a route of common/routes.ts.`,
      },
      {
        regex: `${toApp}(${areas.join('|')})/`,
        message: "Import from the area's index; export the name there if it is meant for others.",
      },
    ];
    return {
      files: [`apps/mobile/src/app/${area}/${'*/'.repeat(depth)}*`],
      rules: { 'no-restricted-imports': ['error', { patterns }] },
    };
  }),
);

/**
 * Where overrides overlap the later one wins, so the last entry can relax the type-import rule for
 * tests inside packages. A rule's options are replaced, not merged, which is why room and area
 * rules repeat throughTheDoor.
 */
export default {
  plugins: ['typescript', 'import', 'react', 'oxc'],
  categories: { correctness: 'error' },
  ignorePatterns: ['**/dist', 'apps/mobile/android'],
  rules: {
    'import/no-cycle': ['error', { ignoreTypes: true }],
    'typescript/no-explicit-any': 'error',
    'typescript/ban-ts-comment': 'error',
    'typescript/no-floating-promises': 'error',
    // Services are records of closures, and none of them uses `this`.
    'typescript/unbound-method': 'off',
    'react/rules-of-hooks': 'error',
    'no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_', ignoreRestSiblings: true }],
    'no-restricted-imports': ['error', { patterns: throughTheDoor }],
  },
  overrides: [
    ...roomRules,
    ...areaRules,
    {
      // The order of rooms and areas sees neither `require(…)` nor a type written as `import(…).Name`.
      files: ['packages/**', 'apps/mobile/src/app/**'],
      rules: {
        'typescript/no-require-imports': 'error',
        'typescript/consistent-type-imports': 'error',
      },
    },
    { files: ['**/*.d.ts', '**/*.test.*'], rules: { 'typescript/consistent-type-imports': 'off' } },
  ],
};
