import { type Rec, record, shortText, text } from '../../../shared/values/read';

/** The organisation itself stands at the end of a chain as department 0. */
const isDepartment = ({ dept_id }: Rec): boolean => /^0*[1-9]\d*$/.test(text(dept_id) ?? '');

const nameOf = ({ dept_name }: Rec): string => shortText(dept_name) ?? '';

/** From the top down to where the person works. */
function chainText(chain: unknown[]): string {
  return chain.map(record).filter(isDepartment).map(nameOf).reverse().join('/');
}

function postText(post: Rec): string {
  const title = shortText(post.pos_name);
  return title ? `${nameOf(post)}(${title})` : nameOf(post);
}

/** What a value of the profile says, with a text for each row that it takes. */
export function textsOf(value: unknown): string[] {
  if (!Array.isArray(value)) return [shortText(value) ?? ''];
  const entries = value.map(record);
  const [first] = entries;
  if (first?.dept_chain) {
    return entries.map(({ dept_chain }) => chainText(Array.isArray(dept_chain) ? dept_chain : []));
  }
  return first?.dept_name ? entries.map(postText) : [''];
}
