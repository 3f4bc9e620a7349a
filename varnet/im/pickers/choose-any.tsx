/*
 * Shows a picker whose look, limits and choices come from the caller's request, and answers
 * through the request's `onCallback`. The request is turned into options once, at the first
 * render. From these follows what is offered: the people given by uid, the roots with recent chats
 * above them, or recent chats alone. The buttons, Esc and the end of the login all lead to one
 * `close`, which answers "ok" with the result or "cancel" and then removes the layer.
 */
import type { PickerItem, SelectionEntry } from 'component-kit';
import { useEffect, useRef, useState } from 'react';
import { useLatest } from '../../shared/answers/latest';
import { fill, getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import { list, type Rec, record, text } from '../../shared/values/read';
import { type DialogProps, no, openPicker, PickerFrame, yes } from './frame';
import { isOfPeople, type Options, optionsOf } from './options';
import type { PickerRequest } from './requests';
import { resultOf } from './result';
import { NO_ROOTS, recentChats, recentNode } from './roots';
import { useTargetSearch } from './search';

const itemOf = (user: Rec): PickerItem & Rec => ({
  itemType: 'user',
  key: text(user.uid) ?? '',
  name: text(user.name) ?? '',
  account: text(user.account) ?? '',
  avatar: text(user.avatar_url) ?? '',
  avatarId: text(user.avatar) ?? '',
  is_external_user: user.is_external_user,
  is_one_company: user.is_one_company,
  ...(user.is_external_user === '1' && { small: getText('tag.friends', '联系人') }),
});

/**
 * Without the main action or an answer this gives an empty list, which the caller turns into the
 * row for nobody.
 */
async function peopleOf(uids: string[]): Promise<PickerItem[]> {
  const answer = await mainAction()?.userInfo.getUserInfo(uids, 'groupMembers_ferrow');
  return list(answer?.users).map((user) => itemOf(record(user)));
}

/** Adds a row that says there is nobody: a picker without any row looks as if it were loading. */
const orNobody = (items: PickerItem[]): PickerItem[] =>
  items.length > 0
    ? items
    : [
        {
          key: 'nobody',
          name: getText('treeNode.searchNull', '没有查找到数据'),
          icon: 'group',
          isCheckedShow: false,
          isSelected: false,
        },
      ];

/** What is offered: given people alone, or the roots with the recent chats above them. */
function useTree({ users, init, recent }: Options): {
  tree?: PickerItem[];
  treeBefore?: PickerItem[];
} {
  // Given people start with no roots until their records arrive. With roots, `tree` stays
  // undefined. With neither, the recent chats themselves are the tree.
  const [tree, setTree] = useState(() => {
    if (users.length > 0) return NO_ROOTS;
    if (init.length > 0) return undefined;
    return orNobody(recent ? recentChats(recent.kind, recent.extDisable) : []);
  });
  // The recent chats stand above the roots only; in the other two cases they'd be out of place or
  // shown twice.
  const [treeBefore] = useState(() => {
    if (users.length > 0 || init.length === 0 || !recent) return undefined;
    const { kind, extDisable, isCheckedShow } = recent;
    return recentNode(kind, { isCheckedShow, children: recentChats(kind, extDisable) });
  });
  const latest = useLatest();
  // `users` belongs to options kept in state, so it stays the same array and the people are asked
  // for once. An array made anew at each render would start a request each time.
  useEffect(() => {
    if (users.length > 0) void latest.use(peopleOf(users), (people) => setTree(orNobody(people)));
  }, [users, latest]);
  return { tree, treeBefore };
}

function ChooseAny({ layer, request }: DialogProps & { request: PickerRequest }) {
  const [options] = useState(() => optionsOf(request));
  const { type, min, max, selectedList, disabledUsers, ...others } = options;
  // Follows `min` on each change of the choice: with a `min` of 2, one entry leaves the button off
  // and a second turns it on.
  const [disabled, setDisabled] = useState(true);
  const offered = useTree(options);
  const search = useTargetSearch(!isOfPeople(type));
  const isClosed = useRef(false);
  const close = (chosen?: SelectionEntry[]) => {
    // Closing can be asked for more than once, yet the caller must hear one answer. The mark is
    // set before `onCallback`, so a callback that closes the picker again changes nothing.
    if (isClosed.current) return;
    isClosed.current = true;
    request.onCallback(
      chosen ? { buttonType: 'ok', ...resultOf(type, chosen) } : { buttonType: 'cancel' },
    );
    layer.remove();
  };
  const { title, init, limitTips, multiple, expandType, searchShow, deptFlat2Users } = others;
  return (
    <PickerFrame
      layer={layer}
      title={title}
      init={init}
      max={max}
      selectedList={selectedList}
      expandType={expandType}
      searchShow={searchShow}
      deptFlat2Users={deptFlat2Users}
      {...offered}
      name="ChooseAny"
      className="panel-choose-any"
      type={multiple ? 'check' : 'radio'}
      disableChangeKeys={disabledUsers}
      onExceedMax={fill(limitTips, { max })}
      zIndex="7000"
      bottomBtn={[yes({ key: 'ok', disabled }), no()]}
      onSearchChange={search}
      onSelectedChange={({ list }) => setDisabled(list.length < min)}
      onClose={() => close()}
      onClickBtn={(button, chosen) => {
        // This handler takes the place of the frame's own, which knows the key "yes" and not "ok".
        // So it has to check `disabled` itself.
        if (button.key !== 'ok') close();
        else if (!button.disabled) close(chosen);
      }}
    />
  );
}

export const chooseAny = (request: PickerRequest): void =>
  openPicker((layer) => <ChooseAny layer={layer} request={request} />);
