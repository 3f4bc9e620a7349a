import { observer } from 'mobx-react';
import { useEffect } from 'react';
import picture from '../../look/pictures/main_none.svg';
import { getText } from '../shared/lang';
import { loginText } from '../shared/page';

/** Gives the window its full size, and the place of the conversations until they are there. */
export const MessagePanel = observer(function MessagePanel() {
  useEffect(() => {
    void window._zx_funs?.openResize(loginText('uid'));
  }, []);
  return (
    <div className="im-coming">
      <img src={picture} alt="" width="200" />
      <p>{getText('messagePage.coming', '会话功能即将上线')}</p>
    </div>
  );
});
