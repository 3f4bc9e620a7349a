/*
 * Shows the user's organisation as a tree that starts at the root node. The first level is loaded
 * here, and departments.ts loads each further one when it is opened.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { store } from '../store';
import { SCENE } from '../store/directory';
import { ROOT } from '../store/nodes';
import { departments } from './departments';
import { type ListProps, LoadedTree } from './loaded-tree';
import { Person, showPerson } from './person';

/**
 * Asks for the same ROOT that the tree is read from; with another id the answer wouldn't fill the
 * first level.
 */
const load = () => store.action.contacts.getCorpInfo({ id: ROOT, sceneName: SCENE });

/** The user's organisation. */
export const OrgTree = observer(function OrgTree({ title, ...props }: ListProps) {
  return (
    <LoadedTree
      {...props}
      label={title}
      load={load}
      items={departments(store.state.contacts.contactsList, ROOT)}
      Leaf={Person}
      onSelect={showPerson}
      none={getText('contactsLeft.nobody', '暂无成员')}
    />
  );
});
