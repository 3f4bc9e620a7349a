import { get, pickBy } from 'lodash-es';
import { observer } from 'mobx-react';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { getAliasById } from '../../../shared/records';
import type { Alias } from '../../../shared/types';
import { store } from '../../store';
import type { Person } from '../person';
import { type AliasField, showAliasDialog } from './alias-dialog';
import { fail } from './fail';
import { EditButton, Row } from './row';

const OF_PERSON = 1;

function eidtAlias({ uid, userInfo }: Person, field: AliasField): void {
  const known = getAliasById(uid, true);
  const save = async (typed: Alias): Promise<boolean> => {
    const change = pickBy(typed, (text, name) => text !== get(known, name));
    const answer = await store.action.userInfo.setAlias({ ptg: uid, type: OF_PERSON, ...change });
    if (codeOf(answer) === 0) return true;
    fail(getText('infoCard.alias.notSaved', '备注信息保存失败：') + reasonOf(answer));
    return false;
  };
  showAliasDialog({ ...known, name: userInfo.name, field, save });
}

/** What the user calls somebody, and notes about him. Nobody else sees it. */
export const AliasRows = observer(function AliasRows({ person }: { person: Person }) {
  const { alias, description } = getAliasById(person.uid, true);
  const title = getText('infoCard.alias.edit', '编辑备注');
  return (
    <>
      <Row label={getText('infoCard.alias.name', '备注名称')}>
        {alias}
        <EditButton title={title} onClick={() => eidtAlias(person, 'alias')} />
      </Row>
      {description && (
        <Row label={getText('infoCard.alias.description', '备注描述')}>
          <span>{description}</span>
          <EditButton title={title} onClick={() => eidtAlias(person, 'desc')} />
        </Row>
      )}
    </>
  );
});
