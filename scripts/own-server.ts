import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { range } from 'lodash-es';
import { type RunningServer, type ServerOptions, startServer } from '../server/index';

export const PORT = 8400;
const OTHERS = range(PORT + 10, PORT + 100, 10);

const isTaken = (error: unknown): boolean =>
  error instanceof Error && 'code' in error && ['EADDRINUSE', 'EACCES'].includes(`${error.code}`);

/**
 * Starts our own server at the port of the last time: by its address a client and a browser find again
 * what they keep for it, such as who is logged in and what is half written.
 */
export async function startOwnServer(
  options: ServerOptions & { dataFolder: string },
): Promise<RunningServer> {
  const note = join(options.dataFolder, 'port');
  const last = existsSync(note) ? Number(readFileSync(note, 'utf8')) : PORT;
  const start = async (port: number): Promise<RunningServer> => {
    const server = await startServer({ ...options, port, securePort: 0 });
    writeFileSync(note, new URL(server.address).port);
    return server;
  };
  for (const port of [last || PORT, PORT, ...OTHERS]) {
    try {
      return await start(port);
    } catch (error) {
      if (!isTaken(error)) throw error;
    }
  }
  return start(0);
}
