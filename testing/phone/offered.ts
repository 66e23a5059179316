import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** A list of all packages with native code for Android. */
export interface LinkedPackages {
  expo: { modules: { projects: { sourceDir: string }[] }[] };
  react: {
    reactNativePath: string;
    dependencies: Record<string, { platforms: { android: { sourceDir: string } | null } }>;
  };
}

/** Finds the names of native functions and properties in Expo's source code. */
const expoMemberPattern =
  /\b(?:\w*Function\w*|Property|Constant|Class)(?:<[^(]*>)?\(\s*(?:"(\w+)"|(\w+)::class)|"(\w+)" to /g;
/** Finds the names of native functions in React Native's source code. */
const specMemberPattern = /^\s+(?:\+|readonly )(\w+)\??:/gm;
const reactMethodPattern = /@ReactMethod(?:\([^)]*\))?\s+(?:public|override|fun|final|\s)*[\w<>]+\s+(\w+)\(/g;

function readSources(folder: string, filePattern = /src[/\\]main[/\\].*\.(kt|java)$/): string[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) =>
    filePattern.test(file),
  );
  return files.map((file) => readFileSync(join(folder, file), 'utf8'));
}

const findNamesInSource = (source: string, pattern: RegExp) =>
  new Set([...source.matchAll(pattern)].map((match) => match.slice(1).find(Boolean)!));

/** Returns all native modules of the Android app, with the names of their functions. */
export function findOfferedModules({ expo, react }: LinkedPackages) {
  const expoModules = new Map<string, Set<string>>();
  for (const { sourceDir } of expo.modules.flatMap(({ projects }) => projects)) {
    const sources = readSources(sourceDir);
    const definesModule = (source: string) => /\bModuleDefinition\b/.test(source);
    const otherSourceText = sources.filter((source) => !definesModule(source)).join('\n');
    for (const source of sources.filter(definesModule)) {
      const [, text, constant] = /\bName\((?:"(\w+)"|(\w+))\)/.exec(source) ?? [];
      const moduleName = text ?? new RegExp(`\\b${constant} = "(\\w+)"`).exec(source)?.[1];
      // In Expo, the module that defines a view also contains the functions of the view.
      const viewProperties = /\bView\(/.test(source) ? ['ViewPrototypes'] : [];
      if (moduleName)
        expoModules.set(
          moduleName,
          new Set([...findNamesInSource(source + otherSourceText, expoMemberPattern), ...viewProperties]),
        );
    }
  }
  const reactModules = new Map<string, Set<string>>();
  for (const { platforms } of Object.values(react.dependencies)) {
    for (const source of platforms.android ? readSources(platforms.android.sourceDir) : []) {
      const moduleName = /getName\(\)[^"]*return "(\w+)"|\bNAME = "(\w+)"/
        .exec(source)
        ?.slice(1)
        .find(Boolean);
      if (moduleName) reactModules.set(moduleName, findNamesInSource(source, reactMethodPattern));
    }
  }
  for (const specSource of readSources(
    join(react.reactNativePath, 'src/private'),
    /Native\w+(?<!IOS)\.js$/,
  )) {
    const [, moduleName] = /get(?:Enforcing)?<Spec>\(\s*'(\w+)'/.exec(specSource) ?? [];
    if (moduleName) reactModules.set(moduleName, findNamesInSource(specSource, specMemberPattern));
  }
  return { expoModules, reactModules };
}
