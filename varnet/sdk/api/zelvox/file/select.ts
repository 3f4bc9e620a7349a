import { createEl } from '../../../../shared/shared-utils';
import { list, text } from '../../../../shared/values/read';

/** A dialog that was left without a choice says nothing: the window only has the focus again. */
const GIVEN_UP_AFTER_MS = 10_000;

/** Lets the user choose files of this computer. */
export function chooseFiles(exts: unknown, isMultiple: boolean): Promise<File[]> {
  return new Promise((resolve) => {
    const accept = list(exts).flatMap((one) => text(one) ?? []);
    const { body } = document;
    const before = body.onfocus;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const input = createEl({
      tagName: 'input',
      attrs: {
        type: 'file',
        accept: accept.join(',') || undefined,
        multiple: isMultiple || undefined,
      },
      events: {
        click() {
          body.onfocus = () => {
            body.onfocus = before;
            timer = setTimeout(answer, GIVEN_UP_AFTER_MS);
          };
        },
        change: () => answer(),
      },
    });
    function answer(): void {
      body.onfocus = before;
      clearTimeout(timer);
      resolve([...(input.files ?? [])]);
    }
  });
}
