/** Request fields. A function is called anew for every request. */
export type Fields = Record<string, unknown>;

/** How one endpoint is called. For missing fields, the page's settings hold. */
export interface Endpoint {
  /** Its path, without a slash in front. */
  uri: string;
  /** Which of the login's addresses it has: "client", "go" or "open". */
  addrType?: string;
  /** The HTTP method, in any case. */
  type?: string;
  /** Milliseconds; false waits however long it takes. */
  timeout?: number | false;
  data?: Fields;
  isBodyJson?: boolean;
  isFormData?: boolean;
  contentType?: string;
}

/** Endpoints by name: a path alone, or a path with what is particular about it. */
export function endpoints<Name extends string>(
  rows: Record<Name, string | Endpoint>,
  addrType?: string,
): Record<Name, Endpoint>;
export function endpoints(rows: Record<string, string | Endpoint>, addrType = 'client') {
  return Object.fromEntries(
    Object.entries(rows).map(([name, row]) => [
      name,
      { addrType, ...(typeof row === 'string' ? { uri: row } : row) },
    ]),
  );
}

/** An endpoint that takes its data in the query. */
export const get = (uri: string): Endpoint => ({ type: 'get', uri });
