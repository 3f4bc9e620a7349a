/*
 * Shows the options of a data field, either from the card itself or fetched from an address.
 * `useOptions` gives undefined while a fetch is running, which draws the loading sign, and then a
 * list of at most 500 records. What is chosen belongs to the caller: this code only asks
 * `isChosen` and reports clicks.
 */
import { Loading } from 'component-kit';
import { useEffect, useState } from 'react';
import { codeOf } from '../../../../shared/answers/answer';
import { useLatest } from '../../../../shared/answers/latest';
import { getText } from '../../../../shared/lang';
import { list, type Rec, record, text } from '../../../../shared/values/read';
import { AppCheckbox } from '../../../../shared/widgets/app-checkbox';
import { io } from '../../../store/io';
import { openable } from '../../../store/links';
import { keptTip } from '../kept-tip';
import { lineOf } from '../parts';

const PATIENCE_MS = 30_000;
/** No user looks through more. */
const MOST = 500;

interface OptionsProps {
  /** The address of the options; without it they are in `data`. */
  src?: string;
  data: unknown;
  isChosen(option: Rec): boolean;
  /** Ticks are taken when there are several; else a click chooses. */
  isMultiple: boolean;
  onClick(option: Rec): void;
}

const failure = (reason: string): string => getText(`messageApp.error.${reason}`, '数据获取失败');

/** The options, or why there are none. */
async function fetchOptions(src: string): Promise<unknown[] | string> {
  // A string returned from here is the last part of a message key for `failure`, an array is the
  // options. An address that isn't http or https is never fetched: it gets a failed answer of its
  // own and goes through the same check as a real one.
  const address = openable(src);
  const isWeb = /^https?:/i.test(address);
  const { datas, ...answer }: Rec = isWeb
    ? await io().fetch(address, { timeout: PATIENCE_MS })
    : { err_code: '-1' };
  if (codeOf(answer) !== 0) return 'dataError';
  return Array.isArray(datas) ? datas : 'dataType';
}

function useOptions({ src, data }: Pick<OptionsProps, 'src' | 'data'>): Rec[] | undefined {
  const latest = useLatest();
  // Undefined stands for "still loading", so options from the card are there in the first drawing.
  // `data` is read only then: a later change of it isn't followed while the list stays mounted.
  const [options, setOptions] = useState(() => (src ? undefined : list(data)));
  useEffect(() => {
    if (!src) return;
    void latest.use(fetchOptions(src), (found) => {
      // The list is set after a failure too, or the loading sign would never go away. The user
      // then sees the tip and the text for an empty list.
      if (typeof found === 'string') keptTip(failure(found));
      setOptions(list(found));
    });
  }, [src, latest]);
  return options?.slice(0, MOST).map(record);
}

const Words = ({ option: { text: name, desc } }: { option: Rec }) => (
  <>
    {lineOf(name)}
    {Boolean(text(desc)) && <small>{lineOf(desc)}</small>}
  </>
);

/** What can be chosen in a data field. */
export function DataOptionList(props: OptionsProps) {
  const { isChosen, isMultiple, onClick } = props;
  const options = useOptions(props);
  if (!options) return <Loading />;
  if (options.length === 0) return <p className="data-options-none">{failure('dataError')}</p>;
  return (
    <ul className="data-options" onWheel={(event) => event.stopPropagation()}>
      {options.map((option, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: options may be alike
        <li key={index}>
          {isMultiple ? (
            <AppCheckbox checked={isChosen(option)} onChange={() => onClick(option)}>
              <Words option={option} />
            </AppCheckbox>
          ) : (
            <button type="button" aria-pressed={isChosen(option)} onClick={() => onClick(option)}>
              <Words option={option} />
            </button>
          )}
        </li>
      ))}
    </ul>
  );
}
