import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** The output of `expo-modules-autolinking`, which lists all packages with native code for Android. */
export interface LinkedPackages {
  expo: { modules: { projects: { sourceDir: string }[] }[] };
  react: {
    reactNativePath: string;
    dependencies: Record<string, { platforms: { android: { sourceDir: string } | null } }>;
  };
}

/** Finds the names that an Expo module defines, for example in AsyncFunction("open") or Property("size"). */
const expoNamePattern =
  /\b(?:\w*Function\w*|Property|Constant|Class)(?:<[^(]*>)?\(\s*(?:"(\w+)"|(\w+)::class)|"(\w+)" to /g;
/** Finds the function names in the JavaScript files that describe React Native's own modules. */
const specNamePattern = /^\s+(?:\+|readonly )(\w+)\??:/gm;
const reactNamePattern = /@ReactMethod(?:\([^)]*\))?\s+(?:public|override|fun|final|\s)*[\w<>]+\s+(\w+)\(/g;

function readSources(folder: string, filePattern = /src[/\\]main[/\\].*\.(kt|java)$/): string[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) =>
    filePattern.test(file),
  );
  return files.map((file) => readFileSync(join(folder, file), 'utf8'));
}

const findNamesInSource = (source: string, pattern: RegExp) =>
  new Set([...source.matchAll(pattern)].map((match) => match.slice(1).find(Boolean)!));

/**
 * Returns all native modules of the Android app with the names of their functions, which it finds in the source code.
 */
export function offeredModules({ expo, react }: LinkedPackages) {
  const expoModules = new Map<string, Set<string>>();
  for (const { sourceDir } of expo.modules.flatMap(({ projects }) => projects)) {
    const sources = readSources(sourceDir);
    const definesModule = (source: string) => /\bModuleDefinition\b/.test(source);
    const constantSources = sources.filter((source) => !definesModule(source)).join('\n');
    for (const source of sources.filter(definesModule)) {
      const [, text, constant] = /\bName\((?:"(\w+)"|(\w+))\)/.exec(source) ?? [];
      const name = text ?? new RegExp(`\\b${constant} = "(\\w+)"`).exec(source)?.[1];
      // In Expo, the functions of a view belong to the module that defines the view.
      const viewProperties = /\bView\(/.test(source) ? ['ViewPrototypes'] : [];
      if (name)
        expoModules.set(
          name,
          new Set([...findNamesInSource(source + constantSources, expoNamePattern), ...viewProperties]),
        );
    }
  }
  const reactModules = new Map<string, Set<string>>();
  for (const { platforms } of Object.values(react.dependencies)) {
    for (const source of platforms.android ? readSources(platforms.android.sourceDir) : []) {
      const name = /getName\(\)[^"]*return "(\w+)"|\bNAME = "(\w+)"/.exec(source)?.slice(1).find(Boolean);
      if (name) reactModules.set(name, findNamesInSource(source, reactNamePattern));
    }
  }
  for (const spec of readSources(join(react.reactNativePath, 'src/private'), /Native\w+(?<!IOS)\.js$/)) {
    const [, name] = /get(?:Enforcing)?<Spec>\(\s*'(\w+)'/.exec(spec) ?? [];
    if (name) reactModules.set(name, findNamesInSource(spec, specNamePattern));
  }
  return { expoModules, reactModules };
}
