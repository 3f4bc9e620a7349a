/*
 * Asks for the server's address and hands it to the login flow. What is typed stays in the dialog
 * until a button or Enter passes it to `flow.saveServerIp`, together with the key that tells which
 * choice was made.
 */
import { Input, Modal } from 'component-kit';
import { focusAtEnd } from 'component-kit/focus';
import { isEnter } from 'component-kit/use-typed';
import { observer } from 'mobx-react';
import { useState } from 'react';
import { getText } from '../../shared/lang';
import type { LoginFlow } from './flow';

/**
 * Enter has no button key of its own, so it passes this one to saveServerIp.
 */
const CONFIRM = '1';

export const ServerDialog = observer(function ServerDialog({ flow }: { flow: LoginFlow }) {
  // Takes the flow's address only as a start; later changes of `flow.serverIp` don't overwrite
  // what is typed.
  const [address, setAddress] = useState(flow.serverIp);
  return (
    <Modal
      visible
      className="login-server"
      title={getText('loginPage.setIp.normal')}
      btn={[
        { text: getText('button.no') },
        { text: getText('button.yes'), type: 'primary', disabled: !address.trim() },
      ]}
      onClickKey={(key) => flow.saveServerIp(key, address)}
    >
      <Input
        ref={focusAtEnd}
        value={address}
        placeholder={getText('loginPage.setIp.placehoder')}
        aria-label={getText('loginPage.setIp.normal')}
        onChange={(event) => setAddress(event.target.value)}
        onKeyDown={(event) => {
          if (!isEnter(event)) return;
          // Closing gives the focus back to the button that opened the dialog, and Enter would
          // press it again.
          event.preventDefault();
          flow.saveServerIp(CONFIRM, address);
        }}
      />
      <p className="hint">{getText('loginPage.setIp.hint')}</p>
    </Modal>
  );
});
