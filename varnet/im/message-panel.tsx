import picture from '../../look/pictures/main_none.svg';
import { getText } from '../shared/lang';

/** Takes the place of the conversations until they are there. */
export const MessagePanel = () => (
  <div className="im-coming">
    <img src={picture} alt="" width="200" />
    <p>{getText('messagePage.coming', '会话功能即将上线')}</p>
  </div>
);
