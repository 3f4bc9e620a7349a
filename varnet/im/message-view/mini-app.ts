import { handsFree } from '../../shared/answers/free-hands';
import zxFuns from '../../shared/host/zx-funs';
import { number, type Rec, record } from '../../shared/values/read';
import { showDevelopingNotice } from '../../shared/widgets/dialogs';

/** Opens the mini-app that a card stands for, or says that it can't be opened here. */
export async function openMiniAppByMaData(card: Rec = {}): Promise<void> {
  const mayAsk = handsFree();
  const answer = zxFuns.isDesktop ? await zxFuns.openMiniApp(card) : undefined;
  const { errCode } = record(answer);
  const isOpen = errCode !== undefined && number(errCode) === 0;
  if (!isOpen && mayAsk()) showDevelopingNotice();
}
