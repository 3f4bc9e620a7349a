/*
 * Turns what the server tells of a channel's apps into a tree of entries with filters, and keeps
 * it by channel in the message state. Two indexes, shared by all channels, say which entry and
 * filter are selected; the fields of a pull are derived from them. The same selection decides
 * whether a message whose status has changed is still shown or is removed. Until a tree has been
 * built for a channel, the switches to its defaults do nothing.
 */
import { sumBy } from 'lodash-es';
import { action } from 'mobx';
import { getText } from '../../../shared/lang';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import type { AppActions } from '../apps';
import type { States } from '../states';
import type { MessageRecords } from './records';
import type { ChannelEntry, ChannelFilter, MessageState } from './state';

/** Keys that stand for everything. The keys of the server are texts. */
const ALL_MESSAGES = -1;
const ALL_APPS = -2;
const PENDING = '1';
const UNCOUNTED = '0';

const filtersOf = (value: unknown): ChannelFilter[] =>
  list(value)
    .map(record)
    .map(({ key, val, type, count }) => ({
      key: text(key) ?? '',
      val: text(val) ?? '',
      type: text(type) ?? '',
      count: number(count),
    }));

/**
 * Both are needed: a filter of type "1" with the count 0 has nothing waiting.
 */
const isPending = ({ type, count }: ChannelFilter): boolean => type === PENDING && count > 0;

/**
 * The filter for everything is added last, where switchAppAll looks for it. An app with two
 * filters of its own has it at index 2.
 */
function entryOf({ app_id, channel_id, name, app_config }: Rec): ChannelEntry {
  const filters = filtersOf(app_config);
  const val = getText('messagePage.channel.allMessages', '全部信息');
  const id = text(app_id) ?? '';
  return {
    app_id: id,
    channel_id: text(channel_id) ?? '',
    val: text(name) ?? '',
    key: id,
    show_undo: filters.some(isPending),
    app_config: [...filters, { key: ALL_MESSAGES, val, type: '-1', count: 0 }],
  };
}

/** Stands for all apps of the channel. */
function allApps(entries: readonly ChannelEntry[], config: unknown): ChannelEntry {
  // The filter added to each app has type "-1" and passes, but its count is 0. With counts of 3
  // and 0 in two apps, and 7 under type "0", the sum is 3.
  const counted = entries
    .flatMap(({ app_config }) => app_config)
    .filter(({ type }) => type !== UNCOUNTED);
  const count = sumBy(counted, 'count');
  return {
    app_id: ALL_APPS,
    channel_id: entries[0]?.channel_id ?? '',
    val: getText('messagePage.channel.allApps', '全部应用'),
    key: ALL_MESSAGES,
    show_undo: entries.some(({ show_undo }) => show_undo),
    app_config: list(config)
      .map(record)
      .map(({ key, val }) => {
        const type = text(key) ?? '';
        return { key: type, val: text(val) ?? '', type, count: key === 0 ? 0 : count };
      }),
  };
}

interface Selection {
  channel_id: string;
  /** Nothing where all apps are selected. */
  app_id?: string;
  /**
   * A text from the server, or the number -1 for everything.
   */
  key: string | number;
}

/** The selected app and filter. The indexes belong to the channel that was last opened. */
function selectionIn(tree: readonly ChannelEntry[], state: MessageState): Selection {
  // Indexes chosen in another channel may point past this tree. Then the last entry counts, which
  // is the one for all apps where there are several, and likewise the first filter.
  const entry = tree[state.appIndex] ?? tree.at(-1);
  const filter = entry?.app_config[state.configIndex] ?? entry?.app_config[0];
  const isAll = entry?.app_id === ALL_APPS;
  return {
    channel_id: tree[0]?.channel_id ?? '',
    key: filter?.key ?? ALL_MESSAGES,
    ...(!isAll && { app_id: String(entry?.app_id ?? '') }),
  };
}

/** The fields by which a pull asks for the selected app and filter. */
export function channelFields(tree: readonly ChannelEntry[], state: MessageState): Rec {
  // A missing app_id decides which kind of filter is asked for. The key "0" is a text and so not
  // falsy: for all apps it goes out as app_msg_type "0". The key -1 of a single app is left out,
  // which asks for every status.
  const { channel_id, app_id, key } = selectionIn(tree, state);
  if (app_id === undefined) return { channel_id, ...(key && { app_msg_type: key }) };
  return {
    channel_id,
    from_app_id: app_id,
    ...(key && key !== ALL_MESSAGES && { app_msg_status: key }),
  };
}

interface ChangedStatus {
  /** The message. */
  key: string;
  channel_id: string;
  appIdAfter: string;
  statusAfter: string;
}

interface ChannelParts {
  app: Pick<AppActions, 'getAppInfo'>;
  records: Pick<MessageRecords, 'delMessageInfo'>;
}

/** Conversations in which several apps speak, and the user chooses what he sees of them. */
export function channelFilters(
  { message: state }: Pick<States, 'message'>,
  { app, records }: ChannelParts,
) {
  // Compared with undefined, because 0 is a valid index. An index that isn't given stays as it is.
  const switchAppIndex = action('切换应用筛选', (appIndex?: number, configIndex?: number): void => {
    if (appIndex !== undefined) state.appIndex = appIndex;
    if (configIndex !== undefined) state.configIndex = configIndex;
  });

  // Selects the last filter of the last entry: index 2 of a lone app with two filters, or the last
  // filter of the channel where there are several apps.
  function switchAppAll(channel: string): void {
    const tree = state.appSortAppTree.get(channel);
    const filters = tree?.at(-1)?.app_config;
    if (tree && filters) switchAppIndex(tree.length - 1, Math.max(filters.length - 1, 0));
  }

  function switchAppDefault(channel: string): void {
    const tree = state.appSortAppTree.get(channel);
    if (tree) switchAppIndex(tree.length - 1, 0);
  }

  // Gives nothing, and leaves an existing tree alone, when there are no apps or the first has no
  // channel. Selects anew unless told to keep the selection.
  const initAppSortTree = action(
    '初始化应用筛选',
    (info: Rec, keepsSelection = false): readonly ChannelEntry[] | undefined => {
      const entries = list(info.channel_apps).map(record).map(entryOf);
      const channel = entries[0]?.channel_id;
      if (!channel) return undefined;
      const isChoice = entries.length > 1;
      const tree = isChoice ? [...entries, allApps(entries, info.channel_config)] : entries;
      // Has to be stored before the selection is made, since both switches read the tree from the
      // state.
      state.appSortAppTree.set(channel, tree);
      // The message that is looked for must not be filtered away.
      if (!keepsSelection) (state.searchId ? switchAppAll : switchAppDefault)(channel);
      return tree;
    },
  );

  // Must agree with channelFields, or messages would vanish that the next pull brings back. With
  // all apps selected, the key "0" lets everything through. With app 7 and "1" selected, a message
  // of app 7 that now has "2" goes.
  function isLetThrough(tree: readonly ChannelEntry[], changed: ChangedStatus): boolean {
    const { app_id, key } = selectionIn(tree, state);
    const isOfStatus = key === changed.statusAfter;
    if (app_id === undefined) return key === '0' || isOfStatus;
    // With a single app, the app isn't compared.
    const isOfApp = tree.length === 1 || app_id === changed.appIdAfter;
    return isOfApp && (key === ALL_MESSAGES || isOfStatus);
  }

  return {
    initAppSort: action('清空应用筛选', (): void => state.appSortAppTree.clear()),
    initAppSortTree,
    switchAppAll,
    switchAppDefault,
    switchAppIndex,

    /** A message has another state than before: it goes when it is no longer asked for. */
    async deleteSorted(changed: ChangedStatus): Promise<void> {
      // Judged by the tree the user is looking at, before the new counts replace it.
      const tree = state.appSortAppTree.get(changed.channel_id);
      if (tree && !isLetThrough(tree, changed)) records.delMessageInfo(changed.key);
      // The counts have changed with the message, so the tree is built again, with the selection
      // kept. Without a name in the answer the old tree stays.
      const info = await app.getAppInfo(changed.channel_id, true);
      if (info.name !== undefined) initAppSortTree({ ...info }, true);
    },
  };
}

export type ChannelFilters = ReturnType<typeof channelFilters>;
