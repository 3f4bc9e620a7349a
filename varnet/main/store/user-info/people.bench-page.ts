/*
 * Makes 5,000 invented people and puts measure on the window, for the benchmark to call from
 * outside. It times one store update per person, then a JSON copy of the same array as a yardstick
 * for the machine's speed.
 */
import { store } from '..';

/**
 * The uids all differ, so on a page that doesn't hold them yet each update adds a record instead
 * of patching one.
 */
const people = Array.from({ length: 5000 }, (_, index) => ({
  uid: String(90_000_001 + index),
  name: `Member ${index} of the organisation`,
  cid: '1',
  avatar: `avatar${index}`,
  phone: '',
  email: `member${index}@pellin.example`,
  department: [
    { dept: 'Company-Division-Team', companyName: 'Company', post: 'Engineer', path: '1-2-3' },
  ],
  deptPos: [{ depts: [{ id: '1', name: 'Company' }], pos_info: { name: 'Engineer' } }],
}));

/** Milliseconds for putting everybody into their store, and for copying them. */
Object.assign(window, {
  measure: () => {
    const start = performance.now();
    for (const { uid, ...data } of people) store.action.userInfo.update({ uid, data });
    const stored = performance.now();
    JSON.parse(JSON.stringify(people));
    return { store: stored - start, json: performance.now() - stored };
  },
});
