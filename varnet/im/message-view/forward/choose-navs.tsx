/*
 * Lets the user choose apps in a dialog and gives back their ids. ChooseNavsModal holds the list,
 * the chosen targets and the keyword; Rows draws the matches and keeps the highlighted row, which
 * the arrow keys move and Enter flips. Both buttons of the footer and the modal's own key end in
 * close, which removes the layer and then tells onClose. chooseH5AppIdPromise waits for the
 * removal rather than for onClose, so it also ends when something else removes the layer.
 */
import './choose-navs.css';
import { Button, Modal, type ShowDom } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { selectWords } from 'component-kit/kept-focus';
import { onPageEvent } from 'component-kit/outside';
import { useStable } from 'component-kit/use-stable';
import { useEffect, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import { AppIcon } from '../../../shared/widgets/app-icon';
import { isInTopDialog, openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { SearchField } from '../../../shared/widgets/search-field';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';

/** An app of the navigation that takes messages. */
export interface Target {
  key: string;
  app_id?: string;
  title: string;
  iconType?: string;
  logo_url?: string;
}

interface ChooseNavsOptions {
  navsList?: readonly Target[];
  /** More than one can be chosen. */
  multiple?: boolean;
  /** Told the ids of the chosen apps; none when the user has left. */
  onClose?(appIds: string[]): void;
}

/**
 * An empty app_id counts as missing, hence || and not ??. If the key is empty too, so is the
 * result, and the caller has to deal with that.
 */
export const idOf = ({ app_id, key }: Target): string => app_id || key;

/**
 * Targets are compared as objects, not by id, so the one passed in must come from the same list as
 * the chosen ones.
 */
const without = (chosen: readonly Target[], target: Target): Target[] =>
  chosen.filter((one) => one !== target);

interface RowsProps {
  shown: readonly Target[];
  chosen: readonly Target[];
  flip(target: Target): void;
  /** Why there are none. */
  empty: string;
}

function Rows({ shown, chosen, flip, empty }: RowsProps) {
  const list = useRef<HTMLDivElement>(null);
  // An index into the rows shown, not into all targets. The parent keys Rows by the keyword, so
  // each new search starts again at the first row.
  const [reached, reach] = useState(0);
  const onKey = useStable((event: Event) => {
    // The listener hears the keys of the whole page. Enter and the arrows belong to the input
    // method while it composes, and to another dialog when that one is on top.
    if (!(event instanceof KeyboardEvent) || event.isComposing || !isInTopDialog(list.current))
      return;
    // Enter is 0 and a key of no interest is undefined, so the test below must compare with
    // undefined: a plain truth test would drop Enter.
    const step = { ArrowUp: -1, ArrowDown: 1, Enter: 0 }[event.key];
    // The buttons of the dialog are pressed by Enter too.
    if (step === undefined || event.target instanceof HTMLButtonElement) return;
    // Reached only by the three keys handled here, so ordinary typing in the search field goes on
    // undisturbed.
    event.preventDefault();
    const target = shown[reached];
    if (step === 0) return target && flip(target);
    // Stops at the ends instead of going round: with three rows, down from 2 gives min(3, 2) = 2,
    // and up from 0 gives max(-1, 0) = 0.
    const next = Math.min(Math.max(reached + step, 0), shown.length - 1);
    reach(next);
    list.current?.children[next]?.scrollIntoView({ block: 'nearest' });
  });
  useEffect(() => onPageEvent('keydown', onKey), [onKey]);

  if (shown.length === 0) return <p className="choose-navs-none">{empty}</p>;
  return (
    <div ref={list} className="choose-navs-list" role="listbox" aria-multiselectable>
      {shown.map((target, index) => {
        const isChosen = chosen.includes(target);
        return (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the keys of the page reach every row
          // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the search field
          <div
            key={idOf(target)}
            role="option"
            aria-selected={isChosen}
            className={classNames(index === reached && 'ssc-sel')}
            title={target.title}
            onClick={() => {
              // The highlight follows the click, so the arrow keys go on from the clicked row.
              reach(index);
              flip(target);
            }}
          >
            <AppIcon {...target} />
            <span className="one-line">{target.title}</span>
            <i className={classNames('choose-navs-tick', isChosen && 'is-chosen')}>
              {isChosen && <SvgIcon type="check" />}
            </i>
          </div>
        );
      })}
    </div>
  );
}

/** Chooses among the apps of the navigation that take messages. */
export function ChooseNavsModal(props: ChooseNavsOptions & { rdom: ShowDom }) {
  const { navsList = [], multiple = false, onClose, rdom } = props;
  // Kept from the first draw on. The chosen targets are found again by identity, so a list of new
  // objects from a later draw would lose every tick.
  const [targets] = useState(navsList);
  const [chosen, choose] = useState<readonly Target[]>([]);
  const [keyword, setKeyword] = useState('');
  const flip = (target: Target) => {
    selectWords();
    // Filtering the whole list, instead of appending, keeps the chosen ones in the order of the
    // list and not of the clicks. Without multiple only the new target passes, so it replaces the
    // old: with A chosen, flipping B gives [B].
    if (chosen.includes(target)) choose(without(chosen, target));
    else choose(targets.filter((one) => one === target || (multiple && chosen.includes(one))));
  };
  const close = (appIds: string[]) => {
    rdom.remove();
    onClose?.(appIds);
  };
  // Split at the placeholder so that the number can have an element of its own: '已选择 $0 项' gives
  // '已选择 ' and ' 项'. A translation that lacks the placeholder leaves the second part empty.
  const [before = '', after = ''] = getText('chooseNavs.chosen', '已选择 $0 项').split('$0');
  return (
    <Modal
      visible
      rdom={rdom}
      className="choose-navs"
      title={getText('chooseNavs.title', '选择要转发到的目标团队或项目')}
      onClickKey={(key) => {
        // This key leaves with an empty list, as the cancel button does; other keys don't call
        // close.
        if (key === '-1') close([]);
        return key === '-1';
      }}
      footer={
        <div className="kv-modal--footer">
          <Button onClick={() => close([])}>{getText('button.no', '取消')}</Button>
          <Button
            type="primary"
            disabled={chosen.length === 0}
            onClick={() => close(chosen.map(idOf))}
          >
            {getText('button.yes', '确定')}
          </Button>
        </div>
      }
    >
      <section>
        <SearchField
          value={keyword}
          placeholder={getText('chooseNavs.search', '搜索')}
          onChange={setKeyword}
        />
        <Rows
          key={keyword}
          shown={targets.filter(({ title }) => title.includes(keyword))}
          chosen={chosen}
          flip={flip}
          empty={
            keyword
              ? getText('chooseNavs.noMatch', '没有与关键词匹配的项目')
              : getText('chooseNavs.none', '暂无可转发的项目')
          }
        />
      </section>
      <section>
        <header>
          <span>
            {before}
            <b>{chosen.length}</b>
            {after}
          </span>
          <button
            type="button"
            className="panel-link-default"
            disabled={chosen.length === 0}
            onClick={() => choose([])}
          >
            {getText('chooseNavs.clear', '清空')}
          </button>
        </header>
        <ul className="choose-navs-list">
          {chosen.map((target) => (
            <li key={idOf(target)} title={target.title}>
              <AppIcon {...target} />
              <span className="one-line">{target.title}</span>
              <ToolButton
                icon="close"
                title={getText('chooseNavs.remove', '移除$0', [target.title])}
                onClick={() => flip(target)}
              />
            </li>
          ))}
        </ul>
      </section>
    </Modal>
  );
}

const openChooseNavs = (options: ChooseNavsOptions): ShowDom =>
  openDialog((rdom) => <ChooseNavsModal {...options} rdom={rdom} />);

/** The app that the user has chosen, if any. */
export async function chooseH5AppIdPromise(
  navsList: readonly Target[],
): Promise<string | undefined> {
  let chosen: string | undefined;
  const layer = openChooseNavs({
    navsList,
    // Only the first id matters, as multiple isn't set here. Leaving hands over an empty list, so
    // the id is undefined.
    onClose: ([appId]) => {
      chosen = appId;
    },
  });
  // A login that ends closes it too.
  await layer.removePromise?.promise;
  // The layer is removed before onClose is called, but both happen in one synchronous run of
  // close. The await can't go on in the middle of that, so the choice is set by now.
  return chosen;
}
