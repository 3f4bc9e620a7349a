import type { Fields } from '../../api/endpoints';

/** The rest of such a name is sent, with the value as JSON text. */
const AS_JSON = /^\$_(.+)$/s;

function computed(value: () => unknown): unknown {
  try {
    return ifText(value() ?? '');
  } catch {
    return '';
  }
}

/** The form in which a value is sent: each leaf is a text, files stay as they are. */
function ifText(value: unknown): unknown {
  if (value === null || value === undefined) return undefined;
  if (value instanceof Blob) return value;
  if (typeof value === 'function') return computed(() => value());
  if (Array.isArray(value)) return value.map(ifText);
  return typeof value === 'object' ? encoded(value) : String(value);
}

/** Request fields as they are sent; those without a value stay away. */
export function encoded(fields: object): Fields {
  const sent = Object.entries(fields).flatMap(([name, value]) => {
    const text = ifText(value);
    if (text === undefined) return [];
    const short = AS_JSON.exec(name)?.[1];
    return [short ? [short, JSON.stringify(text)] : [name, text]];
  });
  return Object.fromEntries(sent);
}
