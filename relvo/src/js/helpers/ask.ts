import type { PlainRecord, Rec, RequestDescriptor } from '../types';
import { emit, type Socket, socketSymbol } from '../web/data-handle/main';

/** The screen that asks. Lookups may skip what it doesn't show; the server never hears of it. */
export type Scene = { sceneName?: string };

/** Gets the answer as the operation shaped it, also when it came after the time-out. */
export type Callback = (answer: Rec) => void;

interface Options {
  fn?: Callback;
  /** Shapes the answer to the record that was sent. */
  fnData?: (answer: Rec, record: PlainRecord) => unknown;
}

/**
 * Sends a command for a facade. The record is built before any wait, since callers change their
 * lists right after the call.
 */
export function ask<Data extends object>(
  facade: Socket,
  command: RequestDescriptor<Data>,
  data?: Data & Scene,
  { fn, fnData }: Options = {},
): Promise<Rec> {
  const record = command.interface(data);
  delete record.sceneName;
  return facade[socketSymbol][emit]({
    key: command.key,
    data: record,
    fn,
    fnData: fnData && ((answer) => fnData(answer, record)),
  });
}
