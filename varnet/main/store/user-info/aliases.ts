/*
 * Keeps a local map of the names and descriptions the user has given to others, in step with the
 * server. getAlias reads the whole list and passes it on through updateAlias. setAlias first
 * renews that list, then saves and writes what was sent through updateAlias as well. Both take a
 * mark before their request goes out, so that a change made here in the meantime outlives the
 * answer.
 */
import { isEqual, pick } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { Latest } from '../../../shared/answers/latest';
import { renewal } from '../../../shared/answers/renewal';
import type { Alias } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info';
import type { UserInfoState } from './state';

/** What the user calls others. */
export function aliases({ aliasInfo }: UserInfoState, { loginInfo }: LoginInfoState) {
  const answers = new Latest(() => loginInfo.get('uid'));
  const { onNews, since } = freshAnswers();

  const updateAlias = action('设置别名本地缓存', (id: unknown, alias: Alias): void => {
    if (!id) return;
    // Marks the id as changed, so that requests begun earlier find isOld true for it and leave it
    // alone.
    onNews(String(id));
    const { alias: name, description } = alias;
    aliasInfo.set(String(id), { alias: name, description });
  });

  const getAlias = action('获取别名设置', async (): Promise<Rec> => {
    const counts = answers.join();
    const isOld = since();
    const answer: Rec = await io.user.GoGetAlias();
    // An answer that no longer counts still goes back to the caller, but leaves aliasInfo as it
    // is.
    if (answer.err_code !== '0' || !counts()) return answer;
    const told = new Map(
      list(answer.datas).map((entry) => [text(record(entry).ptg), record(entry)]),
    );
    runInAction(() => {
      // The answer lists all aliases: if one is missing, the user has removed it at another device.
      for (const ptg of new Set([...aliasInfo.keys(), ...told.keys()])) {
        // With "c" stored and the answer naming "b" alone, "c" stays in the map with an empty
        // alias and description, unless it was changed after the request began.
        if (isOld(ptg)) continue;
        const { alias, description } = told.get(ptg) ?? {};
        updateAlias(ptg, { alias: text(alias) ?? '', description: text(description) ?? '' });
      }
    });
    return answer;
  });

  const aliasRenewal = renewal('aliases', getAlias);

  const change = changes();

  async function setAlias(wanted: Partial<Alias> & { ptg: string; type: number }): Promise<Rec> {
    const { ptg } = wanted;
    // save fills in from aliasInfo what the user hasn't changed, so the map has to be up to date
    // first. If the renewal fails, nothing is sent.
    const newest = await aliasRenewal.now();
    if (!isResSuccess(newest)) return newest;
    let sent: Partial<Alias> = {};

    async function save(): Promise<Rec> {
      // The server takes both at once: what the user hasn't changed goes as it is now.
      const { alias = '', description = '' } = aliasInfo.get(ptg) ?? {};
      // wanted comes last and wins: with "B" and "tall" stored, a wish for the alias "Bo" sends
      // "Bo" and "tall".
      const data = { alias, description, ...wanted };
      // Without ptg and type, since isDone compares this with a stored entry, which has just these
      // two fields.
      sent = pick(data, ['alias', 'description']);
      const isOld = since();
      const answer: Rec = await io.user.GoSetAlias(data);
      if (answer.err_code === '0' && !isOld(ptg)) updateAlias(ptg, data);
      return answer;
    }
    return change(ptg, save, { ask: getAlias, isDone: () => isEqual(aliasInfo.get(ptg), sent) });
  }

  return {
    updateAlias,
    getAlias,
    aliasRenewal,
    setAlias: action('设置别名', setAlias),
  };
}
