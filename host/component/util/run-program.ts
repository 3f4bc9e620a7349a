import { spawn } from 'node:child_process';

/**
 * Starts a program with an argument list, never through a shell, and resolves with its exit code.
 * It lives on its own: an installer must outlast the client that it replaces.
 */
export function runProgram(program: string, args: string[] = []): Promise<number> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true });
    child.once('error', reject);
    child.once('close', (code) => resolve(code ?? -1));
  });
}

/** "ok" when the program ends well, else why it didn't. */
export async function runToEnd(program: string, args: string[]): Promise<string> {
  try {
    const code = await runProgram(program, args);
    return code === 0 ? 'ok' : `${program} ended with code ${code}`;
  } catch (error) {
    return reason(error);
  }
}

interface Output {
  code: number;
  text: string;
}

/** The same for a program whose words matter: what it wrote, errors included. */
export function readProgram(
  program: string,
  args: string[],
  env: NodeJS.ProcessEnv = {},
): Promise<Output> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      stdio: ['ignore', 'pipe', 'pipe'],
      env: { ...process.env, ...env },
    });
    const chunks: Buffer[] = [];
    child.stdout.on('data', (chunk: Buffer) => chunks.push(chunk));
    child.stderr.on('data', (chunk: Buffer) => chunks.push(chunk));
    child.once('error', reject);
    child.once('close', (code) =>
      resolve({ code: code ?? -1, text: Buffer.concat(chunks).toString() }),
    );
  });
}

export function reason(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
