/*
 * Shows the tree of component-kit in a layer of its own and turns what the user does there into a
 * promise. choose builds the options and mounts Picker, which adds Esc and logout to the ways of
 * closing. Buttons, closing, Esc and logout all run the same end function, which resolves the
 * promise and removes the layer.
 */
import { type SelectionEntry, ShowDom, Tree, type WebImProps } from 'component-kit';
import { holdEsc } from 'component-kit/esc';
import { useEffect } from 'react';
import { defAvatar, packConfig } from '../../../shared/app-config';
import { getText } from '../../../shared/lang';
import { bus, mainIo } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import type { Rec } from '../../../shared/values/read';

type Options = Omit<WebImProps, 'io' | 'rdom' | 'bottomBtn' | 'onClickBtn' | 'onClose'>;

interface Choice {
  button: string;
  /** Missing where the picker was closed without a button. */
  chosen?: readonly SelectionEntry[];
}

function Picker({ options, close }: { options: WebImProps; close(): void }) {
  // Both subscriptions end with the component; otherwise Esc or a logout would still call a picker
  // that is gone.
  useEffect(() => {
    const release = holdEsc(close, 'H5AppPicker');
    bus()?.on(main.logout, close);
    return () => {
      release();
      bus()?.off(main.logout, close);
    };
  }, [close]);
  const { WebIm } = Tree;
  return WebIm && <WebIm {...options} />;
}

/** Lets the user choose people for an app. Whatever closes the picker is an answer, too. */
export function choose(options: Options): Promise<Choice> {
  const io = mainIo();
  return new Promise((resolve) => {
    const cancelled: Choice = { button: 'cancel' };
    // Without io the tree could load nothing, so the call is cancelled before a layer is created.
    if (!io) return resolve(cancelled);
    const layer = new ShowDom();
    // A promise settles once, so the first outcome stands even if closing the layer triggers
    // another.
    const end = (choice: Choice): void => {
      resolve(choice);
      layer.remove();
    };
    const { showCompanyNumbers, showDepartmentNumbers } = packConfig.main;
    // Callers may replace the defaults above their options, such as className. What follows the
    // options is fixed, because the promise depends on these buttons and callbacks.
    const all: WebImProps = {
      className: 'panel-create-group sdk-picker',
      sceneName: 'tree_ferrow',
      hideCompanyNumbers: !showCompanyNumbers,
      hideDepartmentNumbers: !showDepartmentNumbers,
      lang: getText('treeNode', {}),
      isSelect: false,
      defAvatar,
      io,
      ...options,
      visible: true,
      rdom: layer,
      bottomBtn: [
        { txt: getText('button.yes', '确定'), key: 'ok', type: 'primary' },
        { txt: getText('button.no', '取消'), key: 'cancel' },
      ],
      onClickBtn: ({ key = 'cancel' }, chosen) => end({ button: key, chosen }),
      onClose: () => end(cancelled),
    };
    layer.init(<Picker options={all} close={() => end(cancelled)} />);
  });
}

export const personOf = ({ key, name, avatar }: SelectionEntry): Rec => ({
  emplId: key,
  name,
  avatar: avatar ?? '',
});
