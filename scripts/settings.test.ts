/*
 * Checks the real settings with faultsOf, and the wording of the faults for one changed setting at
 * a time. The cases spread a change over the real settings, so they rely on those being faultless:
 * a fault of an earlier key would otherwise come first in the list. The last test shows which
 * values lose the "/" at their end.
 */
import { expect, test } from 'vitest';
import settings from '../settings.json';
import { faultsOf, withoutEndSlashes } from './settings';

test('the settings of this client can be used', () => {
  expect(faultsOf(settings)).toEqual([]);
  const withoutSites = { webMap: '', productSite: '', driveSite: '', meetingSite: '' };
  const withoutTests = { vantryTestServer: '', vantryDevServer: '' };
  expect(faultsOf({ ...settings, ...withoutSites, ...withoutTests })).toEqual([]);
});

test.each([
  [{ language: 'de' }, '"language" is "de". It takes "zh" or "en"'],
  [{ server: 'im.example.org' }, /^"server" is "im\.example\.org"\. It takes the address of a/],
  [{ server: 'https://im.example.org/chat' }, /without a path/],
  [{ meetingSite: 'meet.example.org' }, /^"meetingSite" .* or "" for none$/],
  [{ trustedHosts: 'apps.example.org' }, /a list of hosts/],
  [{ trustedHosts: ['https://apps.example.org'] }, /a list of hosts/],
  [{ okrOrgIds: [7] }, /each in quotes/],
  [{ searchEngine: { name: 'a', url: 'https://a.example' } }, /^"searchEngine\.url" .*\{keyword}/],
  [{ linkPrefixes: 'x' }, '"linkPrefixes.zoom" is missing'],
])('of %j it says what is wrong and what is possible', (change, fault) => {
  // The spread is shallow, so a nested setting is replaced whole. With "x" for linkPrefixes, its
  // nested keys all count as missing, and zoom is the first of them.
  const [first] = faultsOf({ ...settings, ...change });
  if (typeof fault === 'string') expect(first).toBe(fault);
  else expect(first).toMatch(fault);
});

test('a misspelt key is named together with the one that it may stand for', () => {
  const { language, ...others } = settings;
  // The misspelling gives one line, not two: a missing key gets no line of its own beside an
  // unknown one.
  expect(faultsOf({ ...others, langauge: language })).toEqual([
    '"langauge" is no setting. Missing: language',
  ]);
});

test('sites may end in "/"; beginnings of links and whole addresses stay as they are', () => {
  const slashed = {
    ...settings,
    server: 'https://im.example.org/',
    meetingSite: 'https://meet.example.org/',
    connectorHelp: 'https://pellin.example/help/',
  };
  expect(faultsOf(slashed)).toEqual([]);
  expect(withoutEndSlashes(slashed)).toEqual({
    ...slashed,
    server: 'https://im.example.org',
    meetingSite: 'https://meet.example.org',
  });
});
