/** Longer texts say more than "I agree". */
const LONGEST_REPLY = 60;

/** A few signs, as where everybody answers with a number. */
const SHORT_CODE = /^[\da-z?？。、.]{1,5}$/i;
const ACKNOWLEDGEMENT =
  /^(?:收到|好的?|get|ok|roger|\[(?:ok|收到|get|强)\d*\]|\[(?:比心|优秀|棒|厉害了|yyds|点赞|棒棒哒|给力)\]|强|赞|确认|我?没问题|我?可以|可|\+1\d*|\[\+1\d*\]|🉑|✅|🫡|👍|🆗|👌[\u{1f3fb}-\u{1f3ff}]?|[,， ])+[.。！!~]*$/iu;
const WELCOME =
  /^(?:欢迎|强烈|热烈|\[(?:鼓掌|庆贺|庆祝|干杯|红心|爱心|玫瑰|握手)\d*\]|👏🏻|[,， ])+[.。！!~]*$/iu;

/** "1" and "1。" are the same answer, "1" and "2" are not. */
const codeOf = (text: string): string => text.toLowerCase().replace(/[?？。、.]/g, '');

/** Makes a test from the first message of a run: whether a later one says the same. */
export function similarTo(first: string): (text: string) => boolean {
  if (!first) return () => false;
  const isShort = (text: string) => text.length <= LONGEST_REPLY;
  const pattern = isShort(first)
    ? [ACKNOWLEDGEMENT, WELCOME].find((one) => one.test(first))
    : undefined;
  const code = SHORT_CODE.test(first) ? codeOf(first) : undefined;
  return (text) =>
    text !== '' &&
    (text === first ||
      (isShort(text) && pattern?.test(text) === true) ||
      (code !== undefined && SHORT_CODE.test(text) && codeOf(text) === code));
}
