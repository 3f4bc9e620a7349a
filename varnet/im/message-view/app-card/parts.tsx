/*
 * Holds the pieces that surround a card's fields: logo, head, footer and the buttons for more and
 * for details. They keep no state; what is unfolded and what a click does are the parent's to
 * decide. The app's values arrive as unknown and are read with text, list, number and record
 * before they are drawn.
 */
import { classNames } from 'component-kit/class-names';
import dayjs from 'dayjs';
import type { MouseEvent, ReactNode } from 'react';
import { getText } from '../../../shared/lang';
import { beginningOf } from '../../../shared/messages';
import { nameOf } from '../../../shared/records';
import { list, number, record, text } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { MessageAvatar } from '../frame';
import type { MessageData } from '../item';
import { inkOf } from './colours';
import { TwoLines } from './fields/field';

/** A line never shows more characters. */
const MOST = 600;

/**
 * The cut happens before drawing, so a huge text from an app doesn't reach the page whole.
 */
export const lineOf = (value: unknown): string => beginningOf(text(value), MOST);

interface OpeningProps {
  className: string;
  onClick(event: MouseEvent): void;
  children: ReactNode;
}

/** Opens what the card leads to, as a button beside it does for the keyboard. */
export const Opening = ({ className, onClick, children }: OpeningProps) => (
  // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: there is a button, too
  <div className={className} onClick={onClick}>
    {children}
  </div>
);

export type Opens = Pick<OpeningProps, 'onClick'>;

/**
 * Dots stand in where nameOf finds no name for the sender.
 */
export const AppCardLogo = ({ data }: { data: MessageData }) => (
  <div className="card-logo">
    <MessageAvatar data={data} />
    <span className="one-line">{nameOf(data.msg.u?.uid, data.msg.u?.n) || '...'}</span>
  </div>
);

export function AppCardHead({
  head,
  isNotice,
  onClick,
}: Opens & { head: unknown; isNotice: boolean }) {
  const title = lineOf(record(head).text);
  // Without a title there is no head at all, not an empty one that could still be clicked.
  return title ? (
    <Opening className={classNames('card-head', isNotice && 'is-notice')} onClick={onClick}>
      {title}
    </Opening>
  ) : null;
}

export const AppCardMore = (props: { showMoreItem: boolean; onMoreClick(): void }) => (
  <button
    type="button"
    className="card-more"
    aria-expanded={props.showMoreItem}
    onClick={props.onMoreClick}
  >
    {props.showMoreItem
      ? getText('messageApp.button.close', '收起更多')
      : getText('messageApp.button.open', '展开详情')}
    <SvgIcon type="xiala" />
  </button>
);

/** The time that a row tells where the app has written nothing. */
function timeOf(ts: unknown): string {
  // dayjs.unix counts in seconds, so 1700000000 is an evening in November 2023 in UTC, shown in
  // the user's own time zone. Milliseconds would land thousands of years ahead.
  const moment = dayjs.unix(number(ts));
  // Zero is refused before the date is looked at, because it is a valid moment and would show a
  // time around the start of 1970.
  return number(ts) && moment.isValid() ? moment.format('YYYY-MM-DD HH:mm:ss') : '';
}

export function AppCardFooter({ footer, onClick }: Opens & { footer: unknown }) {
  // The same 600 that limits a line limits the rows here. Slicing comes first, so rows beyond it
  // aren't even read.
  const rows = list(footer).slice(0, MOST).map(record);
  if (rows.length === 0) return null;
  // A row's right side takes rtext if there is one and falls back to the time from ts.
  return (
    <Opening className="card-footer" onClick={onClick}>
      {rows.map(({ text: label, color, rtext, ts }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows have nothing but their order
        <div key={index}>
          <span className="card-own-colour" style={inkOf(color)}>
            <TwoLines>{text(label)}</TwoLines>
          </span>
          <TwoLines>{text(rtext) ?? timeOf(ts)}</TwoLines>
        </div>
      ))}
    </Opening>
  );
}

export const AppCardDetails = ({ onClick }: Opens) => (
  <button type="button" className="card-details" onClick={onClick}>
    {getText('messageApp.button.details', '查看详情')}
    <SvgIcon type="iconjiantou" />
  </button>
);
