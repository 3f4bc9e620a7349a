import { langReplace } from '../../util/lang-replace';
import { Message } from '../message';
import {
  type Children,
  EMPTY,
  getData,
  type Journal,
  type NodeTable,
  type PathRecord,
  type PlacedItem,
  type Rules,
  setChecked,
  setUc,
  TICKED,
  takeBack,
} from './nodes';
import { entriesOf, getSelected, type Selection, selectedSize } from './selection';
import { word } from './texts';
import type { PickerItem, SelectionEntry, TreeProps } from './types';

const keyOf = (entry: string | SelectionEntry): string =>
  typeof entry === 'string' ? entry : entry.key;

const recordOf = (entry: string | SelectionEntry): SelectionEntry =>
  typeof entry === 'string' ? { key: entry, name: entry, type: 'user' } : entry;

const isDept = ({ self }: Children): boolean => self.itemType === 'dept';

/** What one picker holds: its nodes, what is ticked, and what the user can do with both. */
export class PickerModel {
  list: NodeTable = new Map();
  selected: Selection = new Map();
  roots: PlacedItem[] = [];
  /** The chosen entries as screens get them, and how many people they count for. */
  selectedData: { list: SelectionEntry[]; size: number } = { list: [], size: 0 };
  /** Departments whose people are still to come before they can be sent. */
  flattening = 0;
  version = 0;

  #props: TreeProps;
  #disabled: ReadonlySet<string>;
  #fixed: ReadonlySet<string>;
  #given: readonly (string | SelectionEntry)[] = [];
  #uc: unknown;
  #hadTree = false;
  #isGone = false;
  readonly #loads = new Map<Children, Promise<boolean>>();
  /** Departments that were asked for their people since they were ticked. */
  readonly #flat = new Set<Children>();
  readonly #listeners = new Set<() => void>();

  constructor(props: TreeProps) {
    this.#props = props;
    this.#disabled = new Set(props.disableKeys);
    this.#fixed = new Set(props.disableChangeKeys);
    this.#build();
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#isGone = false;
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
      this.#isGone = this.#listeners.size === 0;
    };
  };

  readonly getVersion = (): number => this.version;

  /**
   * Takes new properties. Only another `uc`, or the first `tree` that isn't empty, builds the
   * picker anew.
   */
  update(props: TreeProps): void {
    const { disableKeys, disableChangeKeys } = this.#props;
    if (props.disableKeys !== disableKeys) this.#disabled = new Set(props.disableKeys);
    if (props.disableChangeKeys !== disableChangeKeys)
      this.#fixed = new Set(props.disableChangeKeys);
    this.#props = props;
    const isNew = props.uc !== this.#uc || (!this.#hadTree && Boolean(props.tree?.length));
    if (!isNew) return;
    this.#build();
    this.#redraw();
  }

  /** Whether the user may change the choice of `key`. */
  readonly isCheckedUp = (key: string): boolean => {
    const node = this.list.get(key);
    if (node) return node.isChangeChecked;
    if (this.selected.get(key)?.isDel === false) return false;
    return !this.#disabled.has(key) && !this.#fixed.has(key);
  };

  /** Whether somebody is already a member of what people are being chosen for. */
  readonly isPresent = (key: string): boolean => this.#disabled.has(key);

  readonly isChosen = (key: string): boolean =>
    this.selected.has(key) || this.list.get(key)?.checked === true;

  /** A press on the tick of a row, or on a search hit. */
  readonly onCheck = (item: PickerItem): void => {
    if (!this.isCheckedUp(item.key)) return;
    if (this.#isRadio) this.#choose(item);
    else this.#toggle(item);
  };

  #toggle(item: PickerItem): void {
    const { key } = item;
    const before = new Map(this.selected);
    const journal: Journal = new Map();
    const value = !this.isChosen(key);
    if (this.list.has(key)) setChecked(this.list, [key], value, journal);
    else if (value) this.#add(item);
    else this.selected.delete(key);
    getSelected(this.list, this.selected, this.#props.deptFlat2Users);
    if (value && this.#isTooMuch()) {
      takeBack(this.list, journal);
      this.selected = before;
      const { onExceedMax, max } = this.#props;
      Message.warning({ content: onExceedMax || langReplace(word('maxPrompt'), max) });
      this.#redraw();
    } else this.#changed();
  }

  /** The close mark of a chosen entry. */
  readonly hasSelectedItem = ({ key }: SelectionEntry): void => this.#remove([key]);

  readonly onAllClear = (): void => this.#remove([...this.selected.keys()]);

  getDataState(key: string, path: PlacedItem['treePath']) {
    return this.list.get(key)?.paths.get(JSON.stringify(path))?.state;
  }

  /** Opens or closes a place; "expand_dept" only opens. */
  readonly onExpand = (item: PlacedItem, mode?: 'expand_dept'): void => {
    const place = this.list.get(item.key)?.paths.get(item.placeKey);
    if (!place) return;
    place.state.expand = mode === 'expand_dept' || !place.state.expand;
    setUc(this.list, [item.key]);
    if (place.state.expand) void this.#load(place);
    this.#redraw();
  };

  get #isRadio(): boolean {
    return this.#props.type === 'radio';
  }

  get #rules(): Rules {
    return {
      isRadio: this.#isRadio,
      selected: this.selected,
      disableKeys: this.#disabled,
      disableChangeKeys: this.#fixed,
    };
  }

  /**
   * Begins anew with the properties. Roots may arrive when the user has already chosen among the recent
   * chats: what he has done stays done.
   */
  #build(): void {
    const { uc, tree = [], treeBefore = [], selectedList = [] } = this.#props;
    const given = new Set(this.#given.map(keyOf));
    const own = [...this.selected.values()].filter(({ key }) => !given.has(key));
    const kept = selectedList.filter(
      (entry) => !given.has(keyOf(entry)) || this.isChosen(keyOf(entry)),
    );
    this.selected = new Map([...kept.map(recordOf), ...own].map((entry) => [entry.key, entry]));
    this.list = new Map();
    this.#flat.clear();
    this.roots = getData(this.list, this.#rules, [...treeBefore, ...tree]);
    const [root, another] = this.roots;
    const only = another ? undefined : root && this.list.get(root.key)?.paths.get(root.placeKey);
    // A single root is opened at once.
    if (only) only.state.expand ||= only.children.length > 0;
    this.#uc = uc;
    this.#hadTree = tree.length > 0;
    this.#given = selectedList;
    getSelected(this.list, this.selected, this.#props.deptFlat2Users);
    this.#count();
    this.#flatten();
  }

  #add(item: PickerItem): void {
    const { key, name, icon, avatar, avatarId, account, email } = item;
    const entry = { key, name, icon, avatar, avatarId, account, email, isDel: true, path: [item] };
    this.selected.set(key, entry);
  }

  /** Chooses this item in place of any other. Pressed again, it stays chosen. */
  #choose(item: PickerItem): void {
    if (this.isChosen(item.key)) return;
    const before = [...this.list.values()].filter(({ checked }) => checked);
    for (const node of before) Object.assign(node, EMPTY);
    this.selected.clear();
    const node = this.list.get(item.key);
    if (node) Object.assign(node, TICKED);
    else this.#add(item);
    setUc(this.list, [...before.map(({ key }) => key), item.key]);
    getSelected(this.list, this.selected);
    this.#changed();
  }

  #remove(keys: string[]): void {
    const own = keys.filter(this.isCheckedUp);
    for (const key of own) if (!this.list.has(key)) this.selected.delete(key);
    setChecked(this.list, own, false);
    getSelected(this.list, this.selected, this.#props.deptFlat2Users);
    this.#changed();
  }

  #isTooMuch(): boolean {
    const max = Number(this.#props.max) || 0;
    return max > 0 && selectedSize(this.list, this.selected.values()) > max;
  }

  #count(): void {
    const list = entriesOf(this.list, this.selected);
    this.selectedData = { list, size: selectedSize(this.list, list) };
  }

  #changed(): void {
    this.#count();
    this.#flatten();
    this.#redraw();
    this.#props.onSelectedChange?.({ list: this.selectedData.list });
  }

  #redraw(): void {
    this.version += 1;
    for (const listener of this.#listeners) listener();
  }

  /** Loads ticked departments, so that their people can be chosen in their place. */
  #flatten(): void {
    if (!this.#props.deptFlat2Users) return;
    for (const node of this.list.values()) {
      if (!isDept(node)) continue;
      if (node.typeChecked !== 1) this.#flat.delete(node);
      else if (!this.#flat.has(node)) {
        this.#flat.add(node);
        const [place] = node.paths.values();
        if (place) void this.#open(node, place);
      }
    }
  }

  async #open(node: Children, place: PathRecord): Promise<void> {
    const { list } = this;
    place.state.expand = true;
    node.treeUc += 1;
    this.flattening += 1;
    const isLoaded = await this.#load(place);
    this.flattening -= 1;
    if (this.#isGone || this.list !== list) return;
    // The department's people are unknown, so it can't be chosen.
    if (!isLoaded && node.checked) this.#remove([node.key]);
    else this.#redraw();
  }

  /** Loads what is below a place, unless it is there. False: it couldn't be loaded. */
  #load(place: PathRecord): Promise<boolean> {
    const node = this.list.get(place.self.key);
    if (!node || !place.state.isChildren || place.children.length > 0) return Promise.resolve(true);
    const running = this.#loads.get(node);
    if (running) return running;
    const load = this.#loadAnew(node, place).finally(() => this.#loads.delete(node));
    this.#loads.set(node, load);
    return load;
  }

  async #loadAnew(node: Children, place: PathRecord): Promise<boolean> {
    const { list } = this;
    node.loading = true;
    setUc(list, [node.key]);
    const children = await this.#ask(node, place.self);
    node.loading = false;
    if (this.#isGone || this.list !== list) return false;
    setUc(list, [node.key]);
    if (children) {
      const before = this.selectedData.list;
      getData(list, this.#rules, children, place);
      getSelected(list, this.selected, this.#props.deptFlat2Users);
      this.#count();
      this.#flatten();
      this.#redraw();
      const { list: entries } = this.selectedData;
      const isSame =
        before.length === entries.length && entries.every(({ key }, at) => key === before[at]?.key);
      if (!isSame) this.#props.onSelectedChange?.({ list: entries });
    } else {
      // Closed again, so that the next press tries again.
      place.state.expand = false;
      this.#redraw();
    }
    for (const other of node.paths.values()) {
      const isWaiting = other !== place && other.state.expand && other.children.length === 0;
      if (isWaiting && children) void this.#load(other);
    }
    return children !== undefined;
  }

  /** The data source hands the children over, answers them, or both. */
  #ask({ checked }: Children, item: PlacedItem): Promise<PickerItem[] | undefined> {
    return new Promise((resolve) => {
      const take = (children: unknown) => resolve(Array.isArray(children) ? children : undefined);
      const { onExpand } = this.#props;
      if (!onExpand) return take(undefined);
      // `loading` is false because data sources load nothing if it is true.
      const ask = async () => onExpand(item, take, { checked, loading: false });
      ask().then(
        (answer) => {
          if (answer === false || Array.isArray(answer)) take(answer);
        },
        (error) => {
          console.error(error);
          take(undefined);
        },
      );
    });
  }
}
