// The layers of the app, lowest first. A module may import from its own layer and lower ones, but never in a circle.
const layers = [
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
const pathOf = (names) => `^src/(${names.join('|')})/`;

module.exports = {
  forbidden: [
    ...layers.slice(0, -1).map((layer, index) => ({
      name: `import-from-above-${layer[0]}`,
      severity: 'error',
      from: { path: pathOf(layer), pathNot: layers.slice(0, index).map(pathOf) },
      to: { path: layers.slice(index + 1).map(pathOf), pathNot: layers.slice(0, index + 1).map(pathOf) },
    })),
    {
      name: 'circular-import',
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
