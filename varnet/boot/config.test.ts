// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { bundleTable } from './bundles';
import { bundleSettings } from './config';
import { contentRoot } from './content-root';

// The empty host alone decides for the relative folder; the origin isn't looked at then.
test('the content lies beside a page from files, and under the origin of a served one', () => {
  expect(contentRoot({ host: '', origin: 'file://' })).toBe('../cdn');
  expect(contentRoot({ host: 'a.example', origin: 'https://a.example' })).toBe(
    'https://a.example/fed/web-cdn',
  );
});

test('a bundle needs its own style sheet after everything else', () => {
  const table = bundleTable([
    { name: 'contacts', hash: '0a', hasStyles: true },
    { name: 'sdk', hash: '1b', hasStyles: false },
  ]);
  // Other keys, such as `*`, are ignored here, but each list must match in full and in order.
  // `_im` comes from the fixed needs, the style sheet from the table.
  expect(bundleSettings(table)).toMatchObject({
    _contacts: { needs: ['_im', './contacts.min.css?0a'] },
    _sdk: { needs: ['kv-component', 'kv-tool-tree-varnet'] },
  });
});
