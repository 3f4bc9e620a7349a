import { execFileSync } from 'node:child_process';
import { fileURLToPath, pathToFileURL } from 'node:url';

/** One measured figure beside its yardstick, both taken in the same run. */
export interface Figure {
  name: string;
  measured: number;
  yardstick: number;
  unit: string;
  /** Highest (or, for rates, lowest) ratio of measured to yardstick that is good enough. */
  atMost?: number;
  atLeast?: number;
}

/** A `*.bench.ts` file has a function like this as its default export. */
export type Bench = () => Promise<Figure[]>;

function line(figure: Figure): string {
  const ratio = figure.measured / figure.yardstick;
  const good =
    (figure.atMost === undefined || ratio <= figure.atMost) &&
    (figure.atLeast === undefined || ratio >= figure.atLeast);
  const limit =
    figure.atMost !== undefined
      ? ` (at most ${figure.atMost})`
      : figure.atLeast !== undefined
        ? ` (at least ${figure.atLeast})`
        : '';
  const amounts = `${figure.measured.toPrecision(4)} against ${figure.yardstick.toPrecision(4)} ${figure.unit}`;
  return `${good ? 'ok  ' : 'SLOW'} ${figure.name}: ${amounts}, ratio ${ratio.toFixed(2)}${limit}`;
}

const wanted = process.argv.slice(2);
const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '*.bench.ts'], {
  encoding: 'utf8',
})
  .split('\n')
  .filter((file) => file && (wanted.length === 0 || wanted.some((part) => file.includes(part))));

async function run(file: string): Promise<never> {
  const { default: bench } = (await import(pathToFileURL(file).href)) as { default: Bench };
  for (const figure of await bench()) console.log(line(figure));
  process.exit();
}

/**
 * Runs each benchmark in its own process: in a common one, it would inherit the heap of the last,
 * and code optimised for other data.
 */
function runApart(file: string): void {
  const script = fileURLToPath(import.meta.url);
  execFileSync(process.execPath, [...process.execArgv, script, file], { stdio: 'inherit' });
}

const [only, ...others] = files;
if (only && others.length === 0) await run(only);
console.log(`${files.length} programs measure, for up to ten minutes on a quiet machine.`);
for (const file of files) runApart(file);
