import type { MessageBody } from '../../shared/types';

function parse(json: string): unknown {
  if (window._binIntJsonParse) return window._binIntJsonParse(json);
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

/** A message's body that another message carries as text, with its ids as they were. */
export function bodyOf(json: string | undefined): MessageBody | undefined {
  const body = json ? parse(json) : undefined;
  // Whoever shows a part of it checks that part, as with every message.
  return typeof body === 'object' && body !== null ? (body as MessageBody) : undefined;
}
