import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';

export const train = () => mainState()?.msgTrain;
export const trainActions = () => mainAction()?.msgTrain;

type Items = NonNullable<ReturnType<typeof train>>['items'];
export type Item = Items[number];
export type ItemOf<Key extends Item['key']> = Extract<Item, { key: Key }>;

/** The shortcuts that the user wants to see. */
export const shownItems = (): Item[] => train()?.items.filter(({ visible }) => visible) ?? [];

/** With nothing but the way to the preferences there is no bar, and no panel either. */
export const hasBar = (): boolean => shownItems().length > 1;

/** The panel that stands in place of the list, if any. */
export const openPanel = (): Item | undefined =>
  hasBar() ? train()?.items.find(({ key }) => key === train()?.currItemKey) : undefined;

export const nameOf = ({ key, text }: Item): string => getText(`msgTrain.items.${key}`, text);
