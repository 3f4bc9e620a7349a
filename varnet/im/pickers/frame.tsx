import './pickers.css';
import { type SelectionEntry, ShowDom, Tree, type WebImProps } from 'component-kit';
import { holdEsc } from 'component-kit/esc';
import { useStable } from 'component-kit/use-stable';
import type { MouseEvent, ReactElement } from 'react';
import { useEffect } from 'react';
import { defAvatar, packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { main } from '../../shared/page/event-names';
import { io } from '../store/io';

/** What each dialog gets beside its own inputs. */
export interface DialogProps {
  layer: ShowDom;
}

/** Opens a dialog in a layer of its own, with which it goes. */
export function openPicker(draw: (layer: ShowDom) => ReactElement): void {
  const layer = new ShowDom();
  layer.init(draw(layer));
}

export const yes = (more: { key?: string; loading?: boolean; disabled?: boolean } = {}) => ({
  txt: getText('button.yes', '确定'),
  key: 'yes',
  type: 'primary',
  ...more,
});
export const no = () => ({ txt: getText('button.no', '取消'), key: 'cancel' });

/** Keeps a press inside a dialog from closing the panel that the dialog was opened from. */
export const stayInside = (event: MouseEvent): void => event.nativeEvent.stopPropagation();

interface FrameProps extends Omit<WebImProps, 'io' | 'rdom'>, DialogProps {
  /** The dialog's name in the list of what Esc closes. */
  name: string;
  onClose: () => void;
  /** Takes those who were chosen. Every other button closes the dialog. */
  onYes?: (chosen: SelectionEntry[]) => void;
}

/** The picker as all dialogs show it: Esc and the end of the login close it, too. */
export function PickerFrame({ layer, name, treeBefore, onYes, ...props }: FrameProps) {
  const close = useStable(props.onClose);
  useEffect(() => {
    const release = holdEsc(close, name);
    bus()?.on(main.logout, close);
    return () => {
      release();
      bus()?.off(main.logout, close);
    };
  }, [close, name]);
  // Beside the organisation, empty lists are left out.
  const before = props.init ? treeBefore?.filter(({ children }) => children?.length) : treeBefore;
  const press: WebImProps['onClickBtn'] = ({ key, loading, disabled }, chosen) => {
    if (key !== 'yes') props.onClose();
    else if (!loading && !disabled) onYes?.(chosen);
  };
  const { WebIm } = Tree;
  const { showCompanyNumbers, showDepartmentNumbers } = packConfig.main;
  return (
    WebIm && (
      <WebIm
        className="panel-create-group"
        hideCompanyNumbers={!showCompanyNumbers}
        hideDepartmentNumbers={!showDepartmentNumbers}
        sceneName="tree_ferrow"
        lang={getText('treeNode', {})}
        isIntegration
        defAvatar={defAvatar}
        onClickBtn={press}
        {...props}
        visible
        treeBefore={before}
        rdom={layer}
        io={io()}
      />
    )
  );
}
