/*
 * Reads settings.json, checks it against a table of rules, and either returns the settings or
 * prints the faults and ends the process. A rule is a function that gives undefined for a right
 * value, and otherwise the words for what it takes. RULES nests such functions in the shape of the
 * settings, and faultsOf walks the table and the values side by side. withoutEndSlashes looks into
 * the same table to learn which values are sites.
 */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { isPlainObject, mapValues } from 'lodash-es';
import type defaults from '../settings.json';

/**
 * The type comes from the JSON file itself, so a key added there is a type error in RULES until it
 * has a rule.
 */
export type Settings = typeof defaults;

/** What a setting may be, in words, where the value is something else. */
type Rule = (value: unknown) => string | undefined;

const says =
  (wanted: string, isRight: (value: unknown) => boolean): Rule =>
  (value) =>
    isRight(value) ? undefined : wanted;

const isText = (value: unknown): value is string => typeof value === 'string';

function isAddress(value: unknown): boolean {
  return isText(value) && /^https?:\/\/[^/\s]/.test(value) && URL.canParse(value);
}

const address = says('an address such as "https://pellin.example/help"', isAddress);

/** A site that the deployment may lack: then the client has no link to it. */
const site = says(
  'an address such as "https://pellin.example", or "" for none',
  (value) => value === '' || isAddress(value),
);

const neededSite = says('an address such as "https://pellin.example"', isAddress);

const server = says(
  'the address of a server, without a path, such as "https://im.example.org"',
  (value) => isAddress(value) && /^https?:\/\/[^/?#]+\/?$/.test(String(value)),
);

const words = says('a text', (value) => isText(value) && value.trim() !== '');

const oneOf = (...choices: string[]): Rule =>
  says(choices.map((choice) => `"${choice}"`).join(' or '), (value) =>
    choices.includes(String(value)),
  );

/**
 * An empty list passes, since `every` is true where there are no entries.
 */
const listOf = (what: string, isEntry: (value: unknown) => boolean): Rule =>
  says(`a list of ${what}`, (value) => Array.isArray(value) && value.every(isEntry));

const texts = (what: string): Rule => listOf(what, (entry) => isText(entry) && entry !== '');

const hosts = listOf(
  'hosts, such as ["apps.example.org"]',
  (entry) => isText(entry) && /^[^/\s]+$/.test(entry),
);

const addresses = listOf('addresses, such as ["https://pellin.example/j/"]', isAddress);

type Rules<Values> = { [Name in keyof Values]: Rule | Rules<Values[Name]> };

/**
 * Faults of known keys come in the order of this table, whatever the order in the file.
 */
const RULES: Rules<Settings> = {
  server,
  language: oneOf('zh', 'en'),
  firstLoginView: oneOf('qr', 'password'),
  oauthSite: address,
  webMap: site,
  productSite: site,
  driveSite: site,
  connectorPackage: address,
  connectorHelp: address,
  supportMail: says('a mail address', (value) => isText(value) && /^[^@\s]+@[^@\s]+$/.test(value)),
  publisher: words,
  trustedHosts: hosts,
  inputMethodPictures: texts('parts of paths, such as ["\\\\Typing\\\\Pictures\\\\"]'),
  okrOrgIds: texts('ids, each in quotes'),
  groupRobotOrgIds: texts('ids, each in quotes'),
  driveOrgIds: texts('ids, each in quotes'),
  linkPrefixes: { zoom: addresses, umapp: addresses, dormix: addresses },
  meetingSite: site,
  meetingClientForArm: address,
  zoomAppId: words,
  searchEngine: {
    name: says('a text', isText),
    url: says(
      'an address in which "{keyword}" stands for the text, or "" for none',
      (value) => value === '' || (isAddress(value) && String(value).includes('{keyword}')),
    ),
  },
  vantryServer: neededSite,
  vantryTestServer: site,
  vantryDevServer: site,
};

/** Where paths are put behind an address: a "/" at its end would stand there twice. */
const SITES: readonly unknown[] = [server, site, neededSite];

/**
 * Rules are compared by identity, so a setting is a site only if it uses one of those very
 * functions: connectorHelp has `address` and keeps its "/". Nested settings are objects, not
 * texts, and pass through as they are.
 */
export function withoutEndSlashes(values: Record<string, unknown>): Record<string, unknown> {
  const rules: Record<string, unknown> = RULES;
  return mapValues(values, (value, key) =>
    isText(value) && SITES.includes(rules[key]) ? value.replace(/\/+$/, '') : value,
  );
}

/** What is wrong with the settings, a line each: the key, what stands there, and what is possible. */
export function faultsOf(values: unknown, rules: object = RULES, path = ''): string[] {
  // Anything but a plain object counts as one without keys, so its needed keys are reported as
  // missing instead of the walk failing.
  const given: Record<string, unknown> = isPlainObject(values) ? Object(values) : {};
  const known = Object.entries(rules) as [string, Rule | object][];
  const unknown = Object.keys(given).filter((key) => !Object.hasOwn(rules, key));
  const missing = known.map(([key]) => key).filter((key) => !Object.hasOwn(given, key));
  return [
    ...unknown.map(
      (key) => `"${path}${key}" is no setting${missing.length ? `. Missing: ${missing}` : ''}`,
    ),
    ...known.flatMap(([key, rule]) => {
      // With an unknown key at this level, the line for that key has listed the missing ones
      // already.
      if (!Object.hasOwn(given, key)) return unknown.length ? [] : [`"${path}${key}" is missing`];
      const value = given[key];
      // The path grows by a key and a dot, so a nested fault reads "linkPrefixes.zoom".
      if (typeof rule !== 'function') return faultsOf(value, rule, `${path}${key}.`);
      const wanted = rule(value);
      return wanted ? [`"${path}${key}" is ${JSON.stringify(value)}. It takes ${wanted}`] : [];
    }),
  ];
}

const file = fileURLToPath(new URL('../settings.json', import.meta.url));

/** The deployment's settings; whoever builds or starts the client reads what is wrong with them. */
export function settingsOrExit(): Settings {
  const faults: string[] = [];
  try {
    const values = JSON.parse(readFileSync(file, 'utf8'));
    faults.push(...faultsOf(values));
    if (faults.length === 0) return values;
  } catch (error) {
    // A file that can't be read or parsed ends up in the same list as wrong values, so both are
    // printed in one way.
    faults.push(error instanceof Error ? error.message : String(error));
  }
  console.error([`${file} can't be used:`, ...faults].join('\n  '));
  process.exit(1);
}
