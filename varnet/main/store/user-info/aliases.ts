import { action, runInAction } from 'mobx';
import { list, type Rec, record, text } from '../../../shared/read';
import type { Alias } from '../../../shared/types';
import { io } from '../../io';
import type { UserInfoState } from './state';

/** What the user calls others. */
export function aliases({ aliasInfo }: UserInfoState) {
  const updateAlias = action('设置别名本地缓存', (id: unknown, alias: Alias): void => {
    if (!id) return;
    const { alias: name, description } = alias;
    aliasInfo.set(String(id), { alias: name, description });
  });

  return {
    updateAlias,

    setAlias: action(
      '设置别名',
      async (data: Alias & { ptg: string; type: number }): Promise<Rec> => {
        const answer: Rec = await io.user.GoSetAlias({ ...data });
        if (answer.err_code === '0') updateAlias(data.ptg, data);
        return answer;
      },
    ),

    getAlias: action('获取别名设置', async (data?: Rec): Promise<Rec> => {
      const answer: Rec = await io.user.GoGetAlias(data);
      if (answer.err_code !== '0') return answer;
      const told = new Map(
        list(answer.datas).map((entry) => [text(record(entry).ptg), record(entry)]),
      );
      runInAction(() => {
        // The list has all of them: what is missing was taken back at another device.
        for (const ptg of new Set([...aliasInfo.keys(), ...told.keys()])) {
          const { alias, description } = told.get(ptg) ?? {};
          updateAlias(ptg, { alias: text(alias) ?? '', description: text(description) ?? '' });
        }
      });
      return answer;
    }),
  };
}
