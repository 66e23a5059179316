import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** What `expo-modules-autolinking` tells: the packages whose native side goes into the Android build. */
export interface Linked {
  expo: { modules: { projects: { sourceDir: string }[] }[] };
  react: {
    reactNativePath: string;
    dependencies: Record<string, { platforms: { android: { sourceDir: string } | null } }>;
  };
}

/** The names in the definition of an Expo module: AsyncFunction("open"), Property("size"), Class(Sheet::class), "id" to 7 */
const expoNames =
  /\b(?:\w*Function\w*|Property|Constant|Class)(?:<[^(]*>)?\(\s*(?:"(\w+)"|(\w+)::class)|"(\w+)" to /g;
/** React Native describes its own modules in script. */
const specNames = /^\s+(?:\+|readonly )(\w+)\??:/gm;
const reactNames = /@ReactMethod(?:\([^)]*\))?\s+(?:public|override|fun|final|\s)*[\w<>]+\s+(\w+)\(/g;

function sourcesIn(folder: string, kind = /src[/\\]main[/\\].*\.(kt|java)$/): string[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => kind.test(file));
  return files.map((file) => readFileSync(join(folder, file), 'utf8'));
}

const allIn = (source: string, names: RegExp) =>
  new Set([...source.matchAll(names)].map((match) => match.slice(1).find(Boolean)!));

/** The native modules of the Android build, each with the names that its own source gives it. */
export function offeredModules({ expo, react }: Linked) {
  const expoModules = new Map<string, Set<string>>();
  for (const { sourceDir } of expo.modules.flatMap(({ projects }) => projects)) {
    const sources = sourcesIn(sourceDir);
    const defines = (source: string) => /\bModuleDefinition\b/.test(source);
    const constants = sources.filter((source) => !defines(source)).join('\n');
    for (const source of sources.filter(defines)) {
      const [, text, constant] = /\bName\((?:"(\w+)"|(\w+))\)/.exec(source) ?? [];
      const name = text ?? new RegExp(`\\b${constant} = "(\\w+)"`).exec(source)?.[1];
      // Expo adds what a view can do to the module that draws it.
      const views = /\bView\(/.test(source) ? ['ViewPrototypes'] : [];
      if (name) expoModules.set(name, new Set([...allIn(source + constants, expoNames), ...views]));
    }
  }
  const reactModules = new Map<string, Set<string>>();
  for (const { platforms } of Object.values(react.dependencies)) {
    for (const source of platforms.android ? sourcesIn(platforms.android.sourceDir) : []) {
      const name = /getName\(\)[^"]*return "(\w+)"|\bNAME = "(\w+)"/.exec(source)?.slice(1).find(Boolean);
      if (name) reactModules.set(name, allIn(source, reactNames));
    }
  }
  for (const spec of sourcesIn(join(react.reactNativePath, 'src/private'), /Native\w+(?<!IOS)\.js$/)) {
    const [, name] = /get(?:Enforcing)?<Spec>\(\s*'(\w+)'/.exec(spec) ?? [];
    if (name) reactModules.set(name, allIn(spec, specNames));
  }
  return { expoModules, reactModules };
}
