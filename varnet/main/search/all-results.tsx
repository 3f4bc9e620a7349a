/*
 * Draws the first tab of the search, one section for each kind of result. `BLOCKS` settles the
 * order, the titles and the buttons, and `allBuckets` passes the same order on. Each section reads
 * the bucket that its `stateKey` names, shows the first few rows, and may offer a button that
 * starts the search in the kind's own tab.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { store } from '../store';
import type { BucketName, TabName } from '../store/search';
import { Rows } from './rows';

/**
 * Also the limit for the button: a total of 3 is shown completely and gets none, a total of 4 gets
 * one.
 */
const SHOWN = 3;

interface Block {
  stateKey: BucketName;
  /**
   * The key lacks the prefix that `textOf` puts before it; the text is what `getText` gets along
   * with it.
   */
  title: [key: string, text: string];
  /** The tab with the rest, and what leads to it. */
  more?: [tab: TabName, key: string, text: string];
}

/**
 * A kind without `more`, such as `searchMini`, gets no button however many hits it has.
 */
const BLOCKS: readonly Block[] = [
  {
    stateKey: 'searchUser',
    title: ['friends', '联系人'],
    more: ['user', 'friendsMore', '更多联系人'],
  },
  { stateKey: 'searchGroup', title: ['group', '群聊'], more: ['group', 'groupMore', '更多群聊'] },
  {
    stateKey: 'searchMsg',
    title: ['message', '聊天记录'],
    more: ['msg', 'messageMore', '更多聊天记录'],
  },
  { stateKey: 'searchMini', title: ['mini', '小程序'] },
  { stateKey: 'searchApp', title: ['app', '公众号'], more: ['app', 'appMore', '更多公众号'] },
  {
    stateKey: 'searchAppMsg',
    title: ['appmsg', '公众号消息'],
    more: ['appmsg', 'appmsgMore', '更多公众号消息'],
  },
];

/** The kinds of the first tab, in its order. */
export const allBuckets = BLOCKS.map(({ stateKey }) => stateKey);

const textOf = (key: string, text: string): string => getText(`globalSearch.${key}`, text);

const ResultBlock = observer(function ResultBlock({ stateKey, title, more }: Block) {
  // Read inside the observer of the single block, so that a change in one bucket needn't draw the
  // other blocks again.
  const { list, total, inSelectIndex } = store.state.search[stateKey];
  if (list.length === 0) return null;
  return (
    <section>
      <h3>
        {textOf(...title)}
        {more && total > SHOWN && (
          <button
            type="button"
            className="panel-link-default"
            onClick={() => void store.action.search.triggerSearch({ tabKey: more[0] })}
          >
            {textOf(more[1], more[2])}
          </button>
        )}
      </h3>
      <Rows
        label={textOf(...title)}
        entries={list.slice(0, SHOWN)}
        stateKey={stateKey}
        selected={inSelectIndex}
        currTabKey="all"
      />
    </section>
  );
});

/** The first hits of every kind. */
export const AllResults = () => (
  <div className="search-list scroll">
    {BLOCKS.map((block) => (
      <ResultBlock key={block.stateKey} {...block} />
    ))}
  </div>
);
