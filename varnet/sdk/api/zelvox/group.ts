import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { imAction } from '../../../shared/page';
import { record, text } from '../../../shared/values/read';
import { type Group, organisation } from '../types';

export const group: Group = {
  getInfo: organisation(async (data) => {
    const groups = imAction()?.group;
    if (!groups) return { _code: 101, errmsg: '运行环境未就绪' };
    const groupId = text(record(data).groupId);
    if (!groupId) {
      return { _code: 1, errmsg: '参数错误，zelvox.group.getInfo 方法参数缺少 groupId 字段。' };
    }
    const answer = await groups.getGroupInfo(groupId);
    if (codeOf(answer) === 0) return answer.datas;
    return { _code: text(answer.err_code) ?? -1, errmsg: reasonOf(answer) };
  }),
};
