/*
 * Looks up departments for the host and lets the user pick people or the like in a dialog. The
 * lookup goes to the server through `mainIo()`, and the dialog answers through its callback. Both
 * results are reshaped into a `PageAnswer`, with the payload under `data`.
 */
import zxFuns from '../../../shared/host/zx-funs';
import { mainIo } from '../../../shared/page';
import { list, record, text } from '../../../shared/values/read';
import { chooseAny } from '../../pickers';
import { type PageActions, type PageAnswer, resultOf } from '../answer';

const numberOf = (value: unknown): number => Number(value) || 0;

function departmentOf(entry: unknown) {
  const { datas, ...others } = record(entry);
  // The fields may lie on the entry itself or under `datas`; the nested ones are spread last and
  // win.
  const { dept_name, dept_id, dept_mem_num, fdept_disabled_num } = { ...others, ...record(datas) };
  // Disabled members are taken off: '12' and '2' give 10, and a missing count is 0.
  return {
    name: dept_name,
    departmentId: dept_id,
    userCount: numberOf(dept_mem_num) - numberOf(fdept_disabled_num),
  };
}

async function getDepartmentInfo(data?: unknown): Promise<PageAnswer> {
  const dept_ids = list(record(data).departmentIds).flatMap((id) => text(id) ?? []);
  const answer = await mainIo()?.contacts.GoGetDeptInfo({ other_cid: '', dept_ids });
  return {
    ...resultOf(answer),
    data: { departments: list(answer?.depts).map(departmentOf) },
  };
}

export const peopleActions: PageActions = {
  getDepartmentInfo,

  chooseAny(options) {
    void zxFuns.comeToFront();
    return new Promise((resolve) => {
      chooseAny({
        ...record(options),
        onCallback: (result) => resolve({ errCode: 0, errMsg: result.buttonType, data: result }),
      });
    });
  },
};
