/*
 * Lets the user check which of their own classes hold one conversation, and stores the result in
 * one edit. Checks are kept as a draft laid over the stored membership, so a class that wasn't
 * touched follows the store and is left alone on saving. `SetClassModal` draws the searchable list
 * and the chosen ones from that draft, while `useHighlight` turns key presses on the document into
 * the same toggling as a click. On saving, `choice` makes the draft into a function over the
 * classes, and the dialog goes only when that edit answers with something truthy.
 */
import { Modal, type ShowDom } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { selectWords } from 'component-kit/kept-focus';
import { useStable } from 'component-kit/use-stable';
import { clamp } from 'lodash-es';
import { observer } from 'mobx-react';
import { useEffect, useRef, useState } from 'react';
import { useRenewed } from '../../../shared/answers/renewal';
import { getText } from '../../../shared/lang';
import { AppCheckbox } from '../../../shared/widgets/app-checkbox';
import { isInTopDialog, openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { SearchField } from '../../../shared/widgets/search-field';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { type ClassDraft, classActions, convClasses, nameOf } from './classes';
import { showConvClassNameModal } from './name-dialog';
import './classes.css';

/**
 * The keys of the dialog's buttons are their places in `btn`, so these constants must change along
 * with the order there; place 1 is Cancel.
 */
const ADD = '0';
const OK = '2';
const MASK = '-2';
const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * Taken from the parameter of `editConvClasses`, so `choice` keeps to its type. `NonNullable` is
 * needed because `classActions()` may answer nothing.
 */
type ClassEdit = Parameters<NonNullable<ReturnType<typeof classActions>>['editConvClasses']>[0];
type Checked = Readonly<Record<string, boolean>>;

/** Puts the conversation into the classes that were checked, and takes it out of those that weren't. */
const choice =
  (id: string, checkeds: Checked): ClassEdit =>
  (classes) =>
    classes.map((one) => {
      const isChecked = checkeds[one.id];
      // Undefined means untouched and is not the same as false, which takes the conversation out.
      // A class without a list of conversations is handed back as it is, too.
      if (!one.conversations || isChecked === undefined) return one;
      // Taking the id out first keeps it from being listed twice: with id b, [a, b] becomes [a],
      // and then [a, b] again if checked.
      const others = one.conversations.filter((each) => each !== id);
      return { ...one, conversations: isChecked ? [...others, id] : others };
    });

/** Up, Down and Enter go through the list wherever the focus is, unless a dialog above has it. */
function useHighlight(count: number, choose: (place: number) => void) {
  const [wanted, move] = useState(0);
  // Limited on each render, as a search can shorten the list under the highlight: wanted 4 with 2
  // rows left gives 1. An empty list gives 0, where `choose` finds no row.
  const place = clamp(wanted, 0, Math.max(0, count - 1));
  const box = useRef<HTMLUListElement>(null);
  const onKey = useStable((event: KeyboardEvent) => {
    const step = STEPS[event.key];
    // Enter on a focused button must press that button. It then ends in the bare return below,
    // without `preventDefault`, so the browser's own click still happens.
    const isOnButton = event.target instanceof Element && event.target.closest('button');
    // While an input method is composing, arrows and Enter belong to its list of words.
    if (!isInTopDialog(box.current) || event.isComposing) return;
    if (step) {
      // The ends hold and don't wrap: Down at place 4 of 5 rows stays at 4.
      const next = clamp(place + step, 0, Math.max(0, count - 1));
      move(next);
      // Relies on the list having exactly one child element per row, in the order of the rows.
      // `nearest` scrolls no further than needed.
      box.current?.children[next]?.scrollIntoView({ block: 'nearest' });
    } else if (event.key === 'Enter' && !isOnButton) choose(place);
    else return;
    // Reached only by keys that were used here, so the arrows don't also move the caret in the
    // search field; other keys have returned.
    event.preventDefault();
  });
  useEffect(() => {
    document.addEventListener('keydown', onKey);
    return () => document.removeEventListener('keydown', onKey);
  }, [onKey]);
  return { place, move, box };
}

const SetClassModal = observer(function SetClassModal(props: { sesId: string; layer: ShowDom }) {
  const { sesId, layer } = props;
  const [keyword, search] = useState('');
  // Only touched classes have an entry, and the OK button is disabled while there is none.
  // Toggling twice leaves an entry with the old value, so the button stays enabled then.
  const [checkeds, check] = useState<Checked>({});
  const [isSaving, setSaving] = useState(false);
  useRenewed('confs');

  const classes = convClasses().filter(({ isBuiltin }) => !isBuiltin);
  const isIn = (one: (typeof classes)[number]) => one.incSesId({ id: sesId });
  // An entry of the draft, even false, wins over the store. Clearing replaces the draft with false
  // for the classes that hold the conversation now; newly checked ones lose their entry and fall
  // back to the store, which is unchecked as well.
  const isChecked = (one: (typeof classes)[number]) => checkeds[one.id] ?? isIn(one);
  // An empty keyword matches every class. The match is case-sensitive and looks at `ui_name`,
  // while the rows show `nameOf`.
  const found = classes.filter((one) => one.ui_name.includes(keyword));
  // Filtered from all the classes and not from `found`, so a search doesn't hide what is already
  // chosen.
  const chosen = classes.filter(isChecked);
  const toggle = (one?: (typeof classes)[number]) => {
    if (!one) return;
    check({ ...checkeds, [one.id]: !isChecked(one) });
    selectWords();
  };
  const { place, move, box } = useHighlight(found.length, (at) => toggle(found[at]));

  async function save(): Promise<void> {
    setSaving(true);
    // Without actions the answer is undefined, which counts as a failure: the dialog stays with
    // its draft and can be saved again.
    if (await classActions()?.editConvClasses(choice(sesId, checkeds))) layer.remove();
    else setSaving(false);
  }

  const add = () =>
    showConvClassNameModal({
      sesId,
      addedCbk: (added) => {
        const id = added ? (added as ClassDraft).id : undefined;
        // Runs when the other dialog has stored the class, so it builds on the draft of that
        // moment; `checkeds` from this render could be out of date. A failed addition has no id
        // and changes nothing.
        if (id) check((now) => ({ ...now, [id]: true }));
      },
    });

  return (
    <Modal
      visible
      rdom={layer}
      className="set-class-modal"
      title={getText('convClass.set', '设置分组')}
      btn={[
        { txt: getText('convClass.add', '添加分组'), className: 'cls-add' },
        { txt: getText('button.no', '取消') },
        {
          txt: getText('button.yes', '确定'),
          type: 'primary',
          loading: isSaving,
          disabled: isSaving || Object.keys(checkeds).length === 0,
        },
      ]}
      onClickKey={(key) => {
        if (key === ADD) add();
        if (key === OK) void save();
        // False for adding, saving and the mask: `save` removes the layer itself once the edit is
        // stored, and adding must leave this dialog open below the new one.
        return ![ADD, OK, MASK].includes(key);
      }}
    >
      <div className="set-class">
        <div>
          <SearchField
            value={keyword}
            placeholder={getText('convClass.search', '搜索')}
            onChange={(words) => {
              search(words);
              // Each search starts at its first hit, so Enter right after typing toggles that one.
              move(0);
            }}
          />
          <ul ref={box}>
            {found.map((one, at) => (
              // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are heard for the whole list
              <li
                key={one.id}
                className={classNames('scc-item', at === place && 'active')}
                onClick={(event) => {
                  event.preventDefault();
                  toggle(one);
                }}
              >
                <span className="one-line" title={nameOf(one)}>
                  {nameOf(one)}
                </span>
                <AppCheckbox checked={isChecked(one)} />
              </li>
            ))}
          </ul>
          {found.length === 0 && (
            <p className="set-class-none">
              {keyword
                ? getText('convClass.notFound', '没有与关键词匹配的分组')
                : getText('convClass.none', '暂无分组，请先添加')}
            </p>
          )}
        </div>
        <div>
          <p>
            {getText('convClass.chosen', '已选择$0项', [chosen.length])}
            <button
              type="button"
              className="panel-link-default"
              onClick={() =>
                check(Object.fromEntries(classes.filter(isIn).map(({ id }) => [id, false])))
              }
            >
              {getText('convClass.clear', '清空')}
            </button>
          </p>
          <ul>
            {chosen.map((one) => (
              <li key={one.id}>
                <span className="one-line" title={nameOf(one)}>
                  {nameOf(one)}
                </span>
                <ToolButton
                  icon="iconguanbibiaoqian"
                  title={getText('convClass.unchoose', '取消选择')}
                  onClick={() => check({ ...checkeds, [one.id]: false })}
                />
              </li>
            ))}
          </ul>
        </div>
      </div>
    </Modal>
  );
});

/** Chooses the classes that a conversation belongs to. */
export function showSetConvClassModal({ sesId }: { sesId: string }): void {
  openDialog((layer) => <SetClassModal sesId={sesId} layer={layer} />);
}
