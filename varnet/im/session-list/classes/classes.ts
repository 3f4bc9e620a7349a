import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';

/** A class of conversations while it is edited. */
export interface ClassDraft {
  id: string;
  name?: string;
  ui_name: string;
  conversations?: readonly string[];
  isShow: number;
  isBuiltin: boolean;
  isUnknow?: boolean;
}

export const ALL = '1';

export const convClasses = () => mainState()?.msgTrain.convGroup.list ?? [];
export const classActions = () => mainAction()?.msgTrain;

/** Those that every user has are called as the language has it, unless somebody gave them another name. */
export const nameOf = ({ id, name, ui_name, isBuiltin, isUnknow }: ClassDraft): string =>
  isBuiltin && !isUnknow && !name ? getText(`convClass.builtIn.${id}`, ui_name) : ui_name;

/** Shown above the list, a tab each. */
export const isShown = ({ isShow, isUnknow }: ClassDraft): boolean =>
  Number(isShow) === 1 && !isUnknow;

/** A class that the user has just thought of. */
export const newClass = (name: string): ClassDraft => ({
  id: String(Date.now()),
  name,
  ui_name: name,
  conversations: [],
  isShow: 1,
  isBuiltin: false,
});
