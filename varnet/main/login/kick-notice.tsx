/*
 * Turns the kick kept in the login state into a dialog on the login page. The code of the kick
 * selects paragraphs of text keys, which are translated, given the time and joined. The dialog is
 * visible as long as there are paragraphs, so clearing the kick closes it.
 */
import { Modal } from 'component-kit';
import dayjs from 'dayjs';
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { withColon } from '../../shared/lang/punctuation';
import { store } from '../store';
import { reloadPage } from '../store/login-info/reload-page';
import type { Kick } from '../store/login-info/state';

const at = (name: string): string => `loginMonitor.${name}`;

/** What the server's codes mean for the user, paragraph by paragraph. */
const PARAGRAPHS: Record<string, (kick: Kick) => string[][]> = {
  10070: ({ isCurrDevice }) => [
    [at(isCurrDevice ? 'kick.content.text1_1' : 'kick.content.text1')],
    [at('kick.content.text2')],
  ],
  10076: () => [[at('pwd.content.text1'), at('pwd.content.text2')]],
  10071: ({ isCurrDevice, isMyChange }) => [
    [at(isCurrDevice || isMyChange ? 'pwd.content.text3' : 'pwd.content.text4')],
  ],
  10072: () => [[at('locking.content.text1')]],
  10073: () => [[at('delete.content.text1')]],
  10074: () => [[at('other.content.text1')]],
  // This key is written out in full, since it isn't among the `loginMonitor` texts that `at` leads
  // to.
  10077: () => [['loginPage.orgDisabled']],
};

function kickTexts(kick: Kick): string[] {
  // The kick's time is in seconds, while dayjs takes milliseconds.
  const time = dayjs(kick.time * 1000).format('YYYY-MM-DD HH:mm:ss');
  // Fills in the first placeholder of a text, be it {text} or one with a digit such as {text1}.
  const text = (key: string) => getText(key).replace(/\{text\d?\}/, () => time);
  // The keys of an inner list become one paragraph, so 10076 gives one and 10070 gives two. A code
  // that isn't listed gives none, and the dialog stays hidden.
  return PARAGRAPHS[kick.code]?.(kick).map((keys) => keys.map(text).join('')) ?? [];
}

function onAnswer(): void {
  reloadPage();
  store.action.loginInfo.setKick(false);
}

/** Tells why the server ended the last login. */
export const KickNotice = observer(function KickNotice({ uname }: { uname: string }) {
  const { kick } = store.state.loginInfo;
  const texts = kick ? kickTexts(kick) : [];
  return (
    <Modal
      visible={texts.length > 0}
      isUncalled
      title={getText('loginMonitor.kick.title')}
      maskProps={{ className: 'panel-kick-box' }}
      btn={[{ text: getText('button.yes'), type: 'primary' }]}
      onClickKey={onAnswer}
    >
      {uname && <p>{withColon(uname)}</p>}
      {texts.map((text) => (
        <p key={text}>{text}</p>
      ))}
    </Modal>
  );
});
