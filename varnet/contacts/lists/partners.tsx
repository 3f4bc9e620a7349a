/*
 * Lists the partner organisations, each with a tree of departments of its own. The organisations
 * are already in the store, so this list has no loading state; only the levels inside them are
 * requested. Opening one clears its marks and asks for its first level.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { loginText, mainState } from '../../shared/page';
import { clearMarks } from '../marks';
import { store } from '../store';
import { ROOT } from '../store/nodes';
import type { PartnerOrg } from '../store/states';
import { ContactsTree, type TreeItem } from '../tree';
import { countOf, departments } from './departments';
import { type ListProps, useWasOpen } from './loaded-tree';
import { Person, showPerson } from './person';

/** A person of another organisation, with a tag that tells whether he is a contact. */
const PartnerPerson = observer(function PartnerPerson({ id }: { id: string }) {
  const user = mainState()?.userInfo.userInfo.get(id);
  // An empty cid also falls through to the first department's company.
  const cid = user?.cid || user?.department?.[0]?.companyId;
  const own = loginText('cid');
  // Both ids must be known. While either is missing, nobody is tagged, rather than tagging a
  // colleague by mistake.
  const isOutside = Boolean(own && cid && cid !== own);
  const isContact = store.state.cloud.cloudList.some(({ uid }) => uid === id);
  const tag = isContact ? getText('tag.friends', '联系人') : getText('tag.outside', '外部');
  return <Person id={id}>{isOutside && <span className="im-tag im-tag1">{tag}</span>}</Person>;
});

function load(cid: string): Promise<unknown> {
  // The marks go before the request is made, so they stay cleared even if it fails.
  store.action.contacts.setLeftCollData({ cid, data: { mark: 0 } });
  clearMarks('collapse');
  return store.action.contacts.getCorpInfo({ isColl: cid });
}

/**
 * A user_num of 0 or none gives no count at all, though countOf by itself would turn it into 0.
 */
const orgItem = ({ cid, cn_name, user_num, nodes }: PartnerOrg): TreeItem => ({
  id: cid,
  name: cn_name,
  count: user_num ? countOf(user_num) : undefined,
  // The cid goes along as isColl, so that deeper levels are asked for in this organisation and not
  // in the user's own.
  below: () => departments(nodes, ROOT, { isColl: cid }),
  load: () => load(cid),
});

/** The organisations of the cluster, of which one is open. */
export const PartnerOrgList = observer(function PartnerOrgList(props: ListProps) {
  const { title, isOpen, targetId } = props;
  if (!useWasOpen(isOpen)) return null;
  const orgs = [...store.state.contacts.colconList.values()];
  return (
    <ContactsTree
      label={title}
      items={orgs.map(orgItem)}
      Leaf={PartnerPerson}
      onSelect={showPerson}
      targetId={targetId}
      alone
      isOpen={isOpen}
    />
  );
});
