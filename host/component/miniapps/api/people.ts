import type { Handler, Handlers } from './handler';
import { asking, outside } from './turns';

/** The main window asks the user and comes to the front for it; the app's own returns with the answer. */
const asksInMainWindow =
  (action: string, inTurn = outside): Handler =>
  async (data, app) => {
    const answer = await inTurn(app, () => app.appSdk.call(action, data));
    app.show();
    return answer;
  };

export const people: Handlers = {
  'biz.chat.pickConversation': asksInMainWindow('pickConversation'),
  /** The conversation is what the user wants to see now. */
  'biz.chat.toConversation': (data, app) =>
    outside(app, () => app.appSdk.call('toConversation', data)),
  'biz.contact.choose': asksInMainWindow('choose'),
  'biz.contact.complexPicker': asksInMainWindow('complexPicker'),
  'biz.contact.getDepartmentInfo': asksInMainWindow('getDepartmentInfo', asking),
  'biz.customContact.customChoose': asksInMainWindow('customChoose'),
  'biz.customContact.multipleChoose': asksInMainWindow('multipleChoose'),
};
