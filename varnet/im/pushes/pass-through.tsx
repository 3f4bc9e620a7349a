/*
 * Takes a pushed notice apart and turns it into changes on the page: values set through
 * mainAction, events sent over the bus, or a dialog. Protocol 10001 is dealt with on the spot,
 * while other notices are looked up in a table by protocol and event and handed their datas.
 * Nothing is returned to the caller, and work that waits for an answer or a timer goes on by
 * itself.
 */
import { getText } from '../../shared/lang';
import { bus, mainAction } from '../../shared/page';
import { contacts, im } from '../../shared/page/event-names';
import { list, type Rec, record, table, text as toText } from '../../shared/values/read';
import { isResSuccess } from '../../shared/widgets/request-tip';
import { showNoticeModal } from '../send/notice';

type Handler = (content: Rec) => unknown;

/** The other organisations' directories need a moment after they were connected. */
const CONNECTING_MS = 2000;

const personOf = (datas: Rec): string => toText(datas.ex_uid) ?? '';

/**
 * im.addExternalUser goes out before the lookup is awaited, so a slow answer does not hold it up.
 * Without an id nothing happens.
 */
async function addContact(datas: Rec): Promise<void> {
  const id = personOf(datas);
  if (!id) return;
  bus()?.emit(im.addExternalUser, { id });
  const answer = await mainAction()?.userInfo.getUserInfo([id]);
  // The notice says that he is a contact, whatever else is known of him.
  if (isResSuccess(answer)) bus()?.emit(contacts.addExternalUser, answer?.formatData);
  else bus()?.emit(contacts.getCloudUserList);
}

function removeContact(datas: Rec): void {
  const id = personOf(datas);
  if (!id) return;
  bus()?.emit(contacts.deleteExternalUser, { uid: id });
  bus()?.emit(im.deleteExternalUser, { id });
}

/**
 * A list with entries takes effect after the delay; an empty one clears cloudList at once and
 * shows the notice.
 */
function connectOrganisations({ cloud_list }: Rec): void {
  const cloudList = list(cloud_list);
  if (cloudList.length > 0) {
    setTimeout(() => {
      mainAction()?.loginInfo.update({ cloudList });
      bus()?.emit(contacts.cloudEntryVisible, { id: 'other', data: { visible: true } });
      bus()?.emit(contacts.getCloudUserList);
      bus()?.emit(contacts.getGroupList);
      bus()?.emit(contacts.setCloudPageNav, { id: 'query', data: { mark: 1 } });
    }, CONNECTING_MS);
    return;
  }
  mainAction()?.loginInfo.update({ cloudList: null });
  const text = getText(
    'colonyQuery.text3',
    '您所在的组织断开了集群连接，您将无法与外部联系人进行会话',
  );
  showNoticeModal({ content: <p className="im-notice">{text}</p> });
}

/** By protocol and event. */
const handlers = table<Handler>({
  '4001 40011': ({ data_no_landing }) =>
    mainAction()?.mainInfo.setCompanyConfigWater(data_no_landing),
  '5001 50011': addContact,
  '5001 50012': removeContact,
  '5001 50015': connectOrganisations,
  '5001 50016': () => bus()?.emit(contacts.updateMark),
});

/** Does what the server passes on from the organisation and from other people's clients. */
export function otherMessagePass(push: Rec): void {
  const { protocol, content } = record(push.notice);
  // Protocol '5001' with event '50012' gives the key '5001 50012'. A pair without an entry gets no
  // handler, and the optional call then does nothing.
  const { event, datas, to_uid, conv_status } = record(content);
  if (protocol === '10001') {
    const [uid = '', status = ''] = [toText(to_uid), toText(conv_status)];
    bus()?.emit(im.userDisable, { uid, status });
  } else void handlers[`${protocol} ${event}`]?.(record(datas));
}
