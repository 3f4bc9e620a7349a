import type { Handler, Handlers } from './handler';
import { asking, outside } from './turns';

/**
 * Has the main window ask the user, which comes to the front for that. Afterwards the app's window
 * comes back.
 */
const asksInMainWindow =
  (action: string, inTurn = outside): Handler =>
  async (data, app) => {
    const answer = await inTurn(app, () => app.appSdk.call(action, data));
    app.show();
    return answer;
  };

export const people: Handlers = {
  'biz.chat.pickConversation': asksInMainWindow('pickConversation'),
  /** The app's window doesn't come back here: the user wants to see the conversation. */
  'biz.chat.toConversation': (data, app) =>
    outside(app, () => app.appSdk.call('toConversation', data)),
  'biz.contact.choose': asksInMainWindow('choose'),
  'biz.contact.complexPicker': asksInMainWindow('complexPicker'),
  'biz.contact.getDepartmentInfo': asksInMainWindow('getDepartmentInfo', asking),
  'biz.customContact.customChoose': asksInMainWindow('customChoose'),
  'biz.customContact.multipleChoose': asksInMainWindow('multipleChoose'),
};
