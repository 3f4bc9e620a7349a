import { classNames } from 'component-kit/class-names';
import dayjs from 'dayjs';
import { observer } from 'mobx-react';
import { type CSSProperties, type MouseEvent, type ReactNode, useState } from 'react';
import { getText } from '../../../shared/lang';
import { imgMark2HTML, innerHtml, msgTxt2html } from '../../../shared/messages';
import { list, number, type Rec, record, text } from '../../../shared/read';
import { getColor } from '../../../shared/shared-utils';
import { SvgIcon } from '../../../shared/svg-icon';
import { emojis } from '../bubbles/emoji';
import { BEGINNING, HUGE_TEXT, Unfold } from '../bubbles/height-limit';
import { LazyImage } from '../bubbles/lazy-image';
import { MessageAvatar } from '../frame';
import type { MessageData } from '../item';
import { isOurs } from '../links';
import { canPress } from './business';
import { TwoLines } from './fields/field';

/** So much of a line can be seen at most. */
const MOST = 600;

const lineOf = (value: unknown): string => (text(value) ?? '').slice(0, MOST);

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

type Opens = Pick<OpeningProps, 'onClick'>;

export const AppCardLogo = ({ data }: { data: MessageData }) => (
  <div className="card-logo">
    <MessageAvatar data={data} />
    <span className="one-line">{lineOf(data.msg.u?.n) || '...'}</span>
  </div>
);

export function AppCardHead({
  head,
  isNotice,
  onClick,
}: Opens & { head: unknown; isNotice: boolean }) {
  const title = lineOf(record(head).text);
  return title ? (
    <Opening className={classNames('card-head', isNotice && 'is-notice')} onClick={onClick}>
      {title}
    </Opening>
  ) : null;
}

const Content = observer(function Content({
  value,
  hasLinks,
}: {
  value: string;
  hasLinks: boolean;
}) {
  const [isWhole, setWhole] = useState(value.length <= HUGE_TEXT);
  const shown = isWhole ? value : value.slice(0, BEGINNING);
  const mode = hasLinks ? undefined : 'mismatchedUrl';
  const html = msgTxt2html(shown, [], emojis(), undefined, undefined, mode);
  return (
    <>
      <div
        className="card-content"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: the conversion has escaped what the app wrote
        dangerouslySetInnerHTML={innerHtml(imgMark2HTML(html, isOurs))}
      />
      {!isWhole && <Unfold onClick={() => setWhole(true)} />}
    </>
  );
});

export function AppCardBody({
  body,
  isNotice,
  onClick,
}: Opens & { body: unknown; isNotice: boolean }) {
  const { title, image, imageheight, content } = record(body);
  const [heading, words] = [lineOf(title), text(content)];
  if (!heading && !image && !words) return null;
  return (
    <Opening className="card-body" onClick={onClick}>
      {heading && <div className="card-title">{heading}</div>}
      {text(image) && <LazyImage fid={text(image)} imageheight={number(imageheight)} />}
      {words && <Content key={words.length} value={words} hasLinks={isNotice} />}
    </Opening>
  );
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
  const moment = dayjs.unix(number(ts));
  return number(ts) && moment.isValid() ? moment.format('YYYY-MM-DD HH:mm:ss') : '';
}

export function AppCardFooter({ footer, onClick }: Opens & { footer: unknown }) {
  const rows = list(footer).slice(0, MOST).map(record);
  if (rows.length === 0) return null;
  return (
    <Opening className="card-footer" onClick={onClick}>
      {rows.map(({ text: label, color, rtext, ts }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows have nothing but their order
        <div key={index}>
          <span className="card-own-colour" style={own(color)}>
            <TwoLines>{text(label)}</TwoLines>
          </span>
          <TwoLines>{text(rtext) ?? timeOf(ts)}</TwoLines>
        </div>
      ))}
    </Opening>
  );
}

/** The app's own colour, which the scheme makes readable. */
function own(color: unknown): CSSProperties | undefined {
  const name = text(color);
  return name ? ({ '--app-ink': getColor(name) } as CSSProperties) : undefined;
}

function coloursOf({ color, bgcolor, bordercolor }: Rec): CSSProperties {
  const [ground, line] = [text(bgcolor), text(bordercolor)];
  return {
    ...own(color),
    ...(line && { '--app-line': getColor(line) }),
    ...(ground && { backgroundColor: getColor(ground) }),
  } as CSSProperties;
}

interface ActionsProps {
  action: unknown;
  onActionClick(button: Rec): void;
}

export function AppCardActions({ action, onActionClick }: ActionsProps) {
  const buttons = list(action).map(record).filter(canPress);
  if (buttons.length === 0) return null;
  return (
    <div className="card-actions">
      {buttons.map((button, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: buttons may be alike
          key={index}
          type="button"
          className={classNames('kv-button one-line', text(button.bgcolor) && 'has-ground')}
          style={coloursOf(button)}
          title={lineOf(button.text)}
          onClick={() => onActionClick(button)}
        >
          {lineOf(button.text)}
        </button>
      ))}
    </div>
  );
}

export const AppCardDetails = ({ onClick }: Opens) => (
  <button type="button" className="card-details" onClick={onClick}>
    {getText('messageApp.button.details', '查看详情')}
    <SvgIcon type="iconjiantou" />
  </button>
);
