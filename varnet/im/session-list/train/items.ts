import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';

export const train = () => mainState()?.msgTrain;
export const trainActions = () => mainAction()?.msgTrain;

type Items = NonNullable<ReturnType<typeof train>>['items'];
export type Item = Items[number];
export type ItemOf<Key extends Item['key']> = Extract<Item, { key: Key }>;

/** The shortcuts that the user has chosen to see. */
export const shownItems = (): Item[] => train()?.items.filter(({ visible }) => visible) ?? [];

/** Whether there is a bar. The link to the preferences alone doesn't need one. */
export const hasBar = (): boolean => shownItems().length > 1;

/** The shortcut whose panel covers the list, if any. */
export const openPanel = (): Item | undefined =>
  hasBar() ? train()?.items.find(({ key }) => key === train()?.currItemKey) : undefined;

export const nameOf = ({ key, text }: Item): string => getText(`msgTrain.items.${key}`, text);
