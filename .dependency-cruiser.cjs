// The floors of the house, lowest first. An import goes down the stairs, never up, and never in a circle.
const floors = [
  ['platform'],
  ['ledger'],
  ['config'],
  ['i18n'],
  ['design'],
  ['vault'],
  ['session'],
  ['sync'],
  ['photos'],
  ['receipts', 'management', 'learning', 'shell/gates'],
  ['keepsakes', 'transactions', 'planning', 'shell/updates'],
  ['backup', 'shell/announcements'],
  ['reminders'],
  ['profile'],
  ['shell'],
  ['screens'],
];
const at = (names) => `^src/(${names.join('|')})/`;

module.exports = {
  forbidden: [
    ...floors.slice(0, -1).map((floor, n) => ({
      name: `up-from-${floor[0]}`,
      severity: 'error',
      from: { path: at(floor), pathNot: floors.slice(0, n).map(at) },
      to: { path: floors.slice(n + 1).map(at), pathNot: floors.slice(0, n + 1).map(at) },
    })),
    {
      name: 'in-a-circle',
      severity: 'error',
      from: { path: '^src/' },
      to: { circular: true },
    },
    {
      name: 'app-imports-tests',
      severity: 'error',
      from: { path: '^src/', pathNot: '\\.test\\.tsx?$' },
      to: { path: '^(testing|e2e|scripts)/' },
    },
  ],
  options: {
    tsConfig: { fileName: 'tsconfig.json' },
    tsPreCompilationDeps: true,
    doNotFollow: { path: 'node_modules' },
  },
};
