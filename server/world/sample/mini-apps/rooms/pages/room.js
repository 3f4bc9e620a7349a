/*
 * Draws the day of one room hour by hour and books a free hour for the user. The room comes from
 * the id in the query, and every row gets the same bookings, free hours and redraw function. A
 * press asks for a topic, stores the booking and then draws the whole page again from storage, so
 * that the list shows what has been kept.
 */
import { call, make, say } from '../client.js';
import {
  bookingAt,
  freeHours,
  HOURS,
  hour,
  keepBookings,
  nameOf,
  ROOMS,
  readBookings,
  shownDay,
} from '../plan.js';

const roomOf = (query) => ROOMS.find(({ id }) => id === query.get('id'));

const span = (at) => `${hour(at)} – ${hour(at + 1)}`;

async function book(room, at, redraw) {
  const { data } = await call('device.notification.prompt', {
    title: `${nameOf(room)} ${span(at)}`,
    message: say('会议主题', 'What is the meeting about?'),
    buttonLabels: [say('预订', 'Book'), say('取消', 'Cancel')],
    maxLength: 30,
  });
  // Button 0 is the first of buttonLabels, Book. Any other button, or an answer without data, ends
  // here with nothing stored.
  if (data?.buttonIndex !== 0) return;
  const topic = data.value.trim() || say('会议', 'Meeting');
  const booking = { day: shownDay().key, room: room.id, hour: at, topic };
  // keepBookings replaces the whole stored list, so the bookings are read afresh and written back
  // with the new one. readBookings gives those of the shown day only, so those of other days drop
  // out here.
  await keepBookings([...(await readBookings()), booking]);
  await redraw();
  call('device.notification.showToast', { icon: 'success', title: say('已预订', 'Booked') });
}

function row(room, at, { bookings, free, redraw }) {
  const mine = bookingAt(bookings, room, at);
  const untaken = free.includes(at) ? say('空闲', 'Free') : say('已过', 'Over');
  // The user's own topic goes before the fixed occupant, and only an hour with neither is called
  // free or over.
  const words = mine?.topic ?? room.taken[at] ?? untaken;
  const button = make(
    'button',
    { onclick: () => book(room, at, redraw), ariaLabel: `${say('预订', 'Book')} ${hour(at)}` },
    say('预订', 'Book'),
  );
  // make leaves out undefined children, so an hour that isn't free has no button.
  return make(
    'li',
    { className: mine ? 'mine' : free.includes(at) ? 'free' : 'taken' },
    make('time', {}, hour(at)),
    make('span', {}, words),
    free.includes(at) ? button : undefined,
  );
}

export const page = {
  async draw(main, query) {
    const shown = roomOf(query);
    if (!shown) {
      main.replaceChildren(
        make('p', { className: 'empty' }, say('没有这个会议室', 'No such room')),
      );
      return;
    }
    const bookings = await readBookings();
    const redraw = () => page.draw(main, query);
    const state = { bookings, free: freeHours(shown, bookings), redraw };
    call('biz.navigation.setNavigationBarTitle', { title: nameOf(shown) });
    main.replaceChildren(
      make(
        'header',
        {},
        make(
          'div',
          {},
          make('h1', {}, nameOf(shown)),
          make('small', {}, shown.things.map((thing) => say(...thing)).join(' · ')),
        ),
        make(
          'button',
          { onclick: () => call('biz.util.shareApp', page.share(query)) },
          say('分享', 'Share'),
        ),
      ),
      make('ul', { className: 'hours' }, ...HOURS.map((at) => row(shown, at, state))),
    );
  },
  share(query) {
    // An unknown id falls back to the first room, so the shared path names a room that exists.
    const shown = roomOf(query) ?? ROOMS[0];
    const title = say(`${nameOf(shown)}，一起开个会？`, `${nameOf(shown)}: shall we meet?`);
    return { title, path: `pages/room?id=${shown.id}` };
  },
};
