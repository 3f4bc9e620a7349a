import { mainIo } from '../../../shared/page';
import { list, record } from '../../../shared/values/read';
import { type AppBridge, anyone, echoing, type Group, organisation } from '../types';

const NOTICE = 'zelvox.transport.transportRespond';
const ECHO = 'zelvox.transport.respond';

/** Notices of the server that it only passes on, by the protocols that the app asks for. */
export function transport(app: AppBridge): Group {
  let listener: string | undefined;
  const stop = (): void => {
    if (listener) mainIo()?.msg.ToTransferNoticeArriving.off(listener);
    listener = undefined;
  };
  return {
    transportRegister: organisation((data) => {
      stop();
      const protocols = list(record(data).protocol);
      listener = mainIo()?.msg.ToTransferNoticeArriving.on(({ notice }) => {
        if (protocols.includes(record(notice).protocol)) app.event(NOTICE, notice);
      });
    }),
    transportRespond: echoing(app, NOTICE),
    send: anyone((data) => app.event(ECHO, data)),
    respond: echoing(app, ECHO),
    destroy: anyone(stop),
  };
}
