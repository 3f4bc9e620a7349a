/** The fields of a multipart form: nested names in brackets, files as they are. */
export function toFetch(value: object): Record<string, string | Blob> {
  const fields: Record<string, string | Blob> = {};
  collect(value, (key) => key, fields);
  return fields;
}

function collect(
  tree: object,
  nameOf: (key: string) => string,
  fields: Record<string, string | Blob>,
): void {
  for (const [key, value] of Object.entries(tree)) {
    const name = nameOf(key);
    if (value === undefined || value === null) continue;
    if (value instanceof Blob) fields[name] = value;
    else if (typeof value === 'object') collect(value, (inner) => `${name}[${inner}]`, fields);
    else fields[name] = String(value);
  }
}
