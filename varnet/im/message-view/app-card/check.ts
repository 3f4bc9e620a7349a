import { getText } from '../../../shared/lang';
import { text } from '../../../shared/values/read';
import { type CardField, type CardFields, enteredIn, isOn, kindOf } from './card-fields';
import { isUploading } from './card-files';
import { rulesOf } from './field-kinds';
import { matches } from './pattern';

/** A number, such as a chosen date, is a value, whatever it is. */
const isEmpty = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length);

interface CheckFailure {
  field: CardField;
  errMsg: string;
}

const failure = (field: CardField, key: string, fallback: string): CheckFailure => ({
  field,
  errMsg: (text(field.main.name) ?? '') + getText(`messageApp.error.${key}`, fallback),
});

async function fitsPattern({ main, input }: CardField): Promise<boolean> {
  const pattern = text(input.regex);
  if (!pattern) return true;
  const fits = await matches(pattern, text(input.text) ?? '');
  if (fits === undefined) console.error('交互式消息正则配置错误！相关字段：', main);
  return fits !== false;
}

/** The first field that can't be sent as it is. */
export async function findFailure(fields: CardFields): Promise<CheckFailure | undefined> {
  for (const field of fields) {
    // Else the app would get the form without a file that the user sees in it.
    if (isUploading(field)) return failure(field, 'uploading', '尚未上传完成');
    if (isOn(field.input.must) && rulesOf(field).canBeMust && isEmpty(enteredIn(field))) {
      return failure(field, 'valueNull', '不能为空');
    }
    if (kindOf(field) === 'text' && !(await fitsPattern(field))) {
      return failure(field, 'formatError', '格式不正确');
    }
  }
  return undefined;
}
