import { decoratorTool } from '../../helpers/decorator-tool';
import { Socket } from '../data-handle/main';
import { checkSign, getAuthCode } from '../fetch/open';

const go = decoratorTool('open');

/** What web apps may ask of the platform. */
export class Open extends Socket {
  readonly GoCheckSign = go('GoCheckSign', checkSign);
  readonly GoGetAuthCode = go('GoGetAuthCode', getAuthCode);
}
