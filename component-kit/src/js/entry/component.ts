import '../../css/component.css';
import { version } from '../../../package.json';
import { avatarBase64 } from '../component/avatar';
import { Button } from '../component/button';
import { Checkbox } from '../component/checkbox';
import { DatePicker } from '../component/date-picker';
import { Dropdown } from '../component/dropdown';
import { Icon } from '../component/icon';
import { Input } from '../component/input';
import { Loading } from '../component/loading';
import { Mask } from '../component/mask';
import { Menu } from '../component/menu';
import { Message } from '../component/message';
import { Modal } from '../component/modal';
import { ShowDom, SuperDom } from '../component/super-dom';
import { Switch } from '../component/switch';
import { Tooltip, TooltipHook } from '../component/tooltip';
import { Tree } from '../component/tree';
import { getWatermarkDataUrl, Watermark } from '../component/watermark';
import { watermarkStyle } from '../component/watermark/style';
import { installLangReplace } from '../util/lang-replace';

installLangReplace();
if (typeof document !== 'undefined') watermarkStyle();

/** What the page gets as `KVcomponent`, in the published order. */
export default {
  Button,
  Tree,
  Icon,
  Input,
  Switch,
  Modal,
  Mask,
  Checkbox,
  Loading,
  Message,
  Watermark,
  getWatermarkDataUrl,
  version,
  Menu,
  Dropdown,
  DatePicker,
  ShowDom,
  SuperDom,
  avatarBase64,
  Tooltip,
  TooltipHook,
};

export type { ButtonProps } from '../component/button';
export type { CheckboxProps } from '../component/checkbox';
export type { DatePickerProps } from '../component/date-picker';
export type { DropdownHandle, DropdownProps } from '../component/dropdown';
export type { Placement } from '../component/floating/position';
export type { IconProps } from '../component/icon';
export type { InputProps } from '../component/input';
export type { LoadingProps } from '../component/loading';
export type { MaskProps } from '../component/mask';
export type { MenuItemProps, MenuProps } from '../component/menu';
export type { MessageCloser, MessageOptions } from '../component/message';
export type { ConfirmProps, ModalButton, ModalProps, OnClickKey } from '../component/modal';
export type { FragmentDom, LayerProps } from '../component/super-dom';
export type { SwitchProps } from '../component/switch';
export type { TooltipProps } from '../component/tooltip';
export type * from '../component/tree/types';
export type { WatermarkProps } from '../component/watermark';
export type { WebImProps } from '../tool/tree/varnet/web-im';
export type { PromiseClass } from '../util/promise-class';
export {
  avatarBase64,
  Button,
  Checkbox,
  DatePicker,
  Dropdown,
  getWatermarkDataUrl,
  Icon,
  Input,
  Loading,
  Mask,
  Menu,
  Message,
  Modal,
  ShowDom,
  SuperDom,
  Switch,
  Tooltip,
  TooltipHook,
  Tree,
  version,
  Watermark,
};
