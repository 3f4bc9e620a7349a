/*
 * Shows the user's cluster and a numbered list of its organisations, in a dialog that colonyQuery
 * opens. The view asks the cloud store once it is mounted and goes from the loading sign to either
 * an error text or the list. The answer lives in the component alone, so a newly mounted view asks
 * again.
 */
import './query.css';
import { Loading } from 'component-kit';
import { useEffect, useState } from 'react';
import { isResSuccess, reasonOf } from '../shared/answers/answer';
import { useLatest } from '../shared/answers/latest';
import { getText } from '../shared/lang';
import { list, type Rec, record, text } from '../shared/values/read';
import { ofLogin } from '../shared/widgets/dialogs/own-layer';
import { store } from './store';

/** The user's cluster, and the organisations that belong to it. */
export function ColonyQueryView() {
  const [answer, setAnswer] = useState<Rec>();
  const latest = useLatest();
  // `void` drops the return value, since React would take it for the effect's clean-up function.
  useEffect(() => void latest.use(store.action.cloud.getColonyList(), setAnswer), [latest]);

  if (!answer) return <Loading />;
  if (!isResSuccess(answer)) {
    // The answer's own reason goes first; the fixed text stands in when reasonOf gives nothing.
    return <p role="alert">{reasonOf(answer) || getText('colonyQuery.failed', '获取失败！')}</p>;
  }
  const { cluster_name, corp_list } = record(answer.datas);
  return (
    <>
      <p>
        {getText('colonyQuery.text1', '您所在的集群：')}
        <b>{text(cluster_name)}</b>
      </p>
      <ol>
        {list(corp_list)
          .map(record)
          .map(({ cid, cn_name }, index) => (
            <li key={text(cid) ?? index}>
              {index + 1}、{text(cn_name)}
            </li>
          ))}
      </ol>
      <small>{getText('colonyQuery.text2', '您可以将以上组织的成员添加为联系人')}</small>
    </>
  );
}

export function colonyQuery(): void {
  ofLogin.show({
    className: 'panel-contacts-colony-modal',
    title: getText('colonyQuery.title', '集群组织查询'),
    content: <ColonyQueryView />,
    btn: [{ txt: getText('colonyQuery.button.close', '关闭') }],
  });
}
