/** What modules under the content root need first, by name. */
export const CONTENT_NEEDS: Record<string, string[]> = {
  'react-dom': ['react'],
  'mobx-react': ['react-dom', 'mobx'],
  relvo: ['lodash-es'],
  'kv-component': ['kv-component-css', 'dayjs', 'react-dom', 'ondrel', 'lodash-es'],
  'kv-tree': ['kv-tree-css'],
  'kv-tool-tree-pc-management': ['tamsel', 'kv-component'],
  'tool-tree-audit-platform': ['tamsel', 'kv-component'],
};

/** What the shell needs before it runs. */
export const SHELL_NEEDS = [
  'varnet',
  'dayjs',
  'react',
  'react-dom',
  'mobx',
  'mobx-react',
  'relvo',
  'ondrel',
  'lodash-es',
  'kv-component',
  'plugin-icon',
  'message-icon',
  'borv-icon',
];

/** All that the first screen is made of, beside its own bundle. */
export function firstContent(): string[] {
  const names = new Set(['stylarn', ...SHELL_NEEDS]);
  // A set goes on to what is added on the way.
  for (const name of names) for (const need of CONTENT_NEEDS[name] ?? []) names.add(need);
  return [...names];
}
