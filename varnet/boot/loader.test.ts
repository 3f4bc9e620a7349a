// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { ModuleLoader } from './loader';

/** What each address holds: a script that publishes this, one that breaks, or nothing. */
let scripts: Record<string, { publishes?: unknown; breaks?: boolean }>;
/**
 * Addresses in the order their scripts ran; one without a script never gets in.
 */
let ran: string[];
let loader: ModuleLoader;

beforeEach(() => {
  scripts = {};
  ran = [];
  loader = new ModuleLoader();
  // jsdom gets no real scripts here: this takes the place of `append` and answers from `scripts`.
  // The timer lets `append` return first, as in a browser, and the load event follows `publish` in
  // the same turn, so the loader takes each value before another script can publish.
  vi.spyOn(document.head, 'append').mockImplementation((node) => {
    if (!(node instanceof HTMLScriptElement)) return;
    const address = node.src.replace('http://localhost:3000/', '');
    setTimeout(() => {
      const script = scripts[address];
      if (!script) return node.dispatchEvent(new Event('error'));
      ran.push(address);
      // A script that breaks still gets its load event. That nothing was published is the loader's
      // only sign of it, whereas `publish(undefined)` counts as a value.
      if (!script.breaks) loader.publish(script.publishes);
      return node.dispatchEvent(new Event('load'));
    });
  });
});

// Both `a` and `b` need `c`, and `a` is asked for twice: the loader keeps the promise of each
// address, so later requests join the first one.
test('what a module needs runs before it, and everything runs once', async () => {
  scripts = { 'a.js': { publishes: 'A' }, 'b.js': {}, 'c.js': {} };
  loader.config({
    modules: { a: 'a.js', b: 'b.js', c: 'c.js' },
    settings: { a: { needs: ['b', 'c'] }, b: { needs: ['c'] } },
  });
  expect(await Promise.all([loader.import('a'), loader.import('a')])).toEqual(['A', 'A']);
  expect(ran).toEqual(['c.js', 'b.js', 'a.js']);
});

test('a module of another build than the page asks for is refused, files that know no build pass', () => {
  // Twenty hexadecimal digits are what the loader takes for a mark. The 13 digits further down
  // don't match, so that address passes as one without a build.
  const [own, other] = ['a'.repeat(20), 'b'.repeat(20)];
  const runFrom = (src: string) => {
    const script = Object.assign(document.createElement('script'), { src });
    vi.spyOn(document, 'currentScript', 'get').mockReturnValue(script);
    return () => loader.admit(own);
  };
  expect(runFrom(`im.js?${other}`)).toThrow('The client was updated');
  for (const src of [`im.js?${own}`, 'im.js', 'im.js?1649316386573'])
    expect(runFrom(src)).not.toThrow();
});

test('a later layer replaces the address and the needs of an earlier one', async () => {
  scripts = { 'cdn/new.js': { publishes: 'new' }, 'x.js': {} };
  loader.config({
    patterns: { 'host:*': './cdn/*' },
    modules: { dates: 'host:old.js', x: 'x.js' },
    settings: { dates: { needs: ['missing'] } },
  });
  // Settings merge key by key, but a `needs` list is replaced whole. Were `missing` still in it,
  // the import would fail, as no script has that address. The pattern of the first layer still
  // holds: `host:new.js` becomes `./cdn/new.js`.
  loader.config({ modules: { dates: 'host:new.js' }, settings: { dates: { needs: ['x'] } } });
  expect(await loader.import('dates')).toBe('new');
  expect(ran).toEqual(['x.js', 'cdn/new.js']);
});

test('a module that failed can be tried again, and nothing that needs it has run', async () => {
  loader.config({
    modules: { screen: 'screen.js', library: 'library.js' },
    settings: { screen: { needs: ['library'] } },
  });
  scripts = { 'screen.js': { publishes: 1 } };
  await expect(loader.import('screen')).rejects.toThrow('library.js');
  scripts['library.js'] = { breaks: true };
  await expect(loader.import('screen')).rejects.toThrow('library stopped with an error');
  // One entry after two attempts: the first found no script at all, and `screen.js` waits for its
  // library both times.
  expect(ran).toEqual(['library.js']);
  scripts['library.js'] = {};
  expect(await loader.import('screen')).toBe(1);
});

test('a plugin decides for every module but itself how it is fetched', async () => {
  const fetch = vi.fn(async (module, load) =>
    module.address.includes('.css') ? '' : load(module),
  );
  scripts = { 'plugin.js': { publishes: { fetch } }, 'a.js': { publishes: 'A' } };
  // `plugin: false` overrides the "*" entry for the plugin itself. Without it, loading the plugin
  // would wait for its own promise and never end.
  loader.config({
    modules: { plugin: 'plugin.js', a: 'a.js' },
    settings: { '*': { plugin: 'plugin' }, plugin: { plugin: false }, a: { needs: ['a.css'] } },
  });
  expect(await loader.import('a')).toBe('A');
  expect(fetch.mock.calls.map(([module]) => module.name)).toEqual(['a.css', 'a']);
  expect(ran).toEqual(['plugin.js', 'a.js']);
});

test('a module can be brought near with all that it needs, and nothing runs', async () => {
  const links: string[] = [];
  // Replaces the answer for scripts with one for preload links. `fetch` waits for the load event
  // of each link, so without the timer it would never resolve.
  vi.spyOn(document.head, 'append').mockImplementation((node) => {
    if (!(node instanceof HTMLLinkElement)) return;
    links.push(node.as);
    setTimeout(() => node.dispatchEvent(new Event('load')));
  });
  loader.config({
    modules: { screen: 'screen.js', library: 'library.js' },
    settings: { screen: { needs: ['library', 'screen.css'] } },
  });
  await loader.fetch('screen');
  expect(links).toEqual(['script', 'script', 'style']);
  expect(ran).toEqual([]);
});

test('a script from outside that publishes nothing is its page global', async () => {
  scripts = { 'outside.js': { breaks: true } };
  loader.config({
    modules: { outside: 'outside.js' },
    settings: { outside: { global: 'Outside' } },
  });
  // No `Outside` exists on the page yet, so the script counts as broken. The failed import is
  // forgotten, which lets the next one run the script again and find the global.
  await expect(loader.import('outside')).rejects.toThrow('stopped with an error');
  Object.assign(window, { Outside: 5 });
  expect(await loader.import('outside')).toBe(5);
});
