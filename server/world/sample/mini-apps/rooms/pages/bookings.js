/*
 * Shows the user's booked rooms by hour, each with a button to cancel it, or a way to the list of
 * rooms if there are none. Cancelling asks first, then stores the remaining bookings and draws the
 * page anew from what is stored.
 */
import { call, make, say } from '../client.js';
import { hour, keepBookings, nameOf, readBookings } from '../plan.js';

async function cancel(booking, redraw) {
  const { data } = await call('device.notification.alert', {
    title: say('取消预订', 'Cancel the booking'),
    content: `${hour(booking.hour)} ${booking.topic}`,
    confirmText: say('取消预订', 'Cancel it'),
    cancelText: say('保留', 'Keep it'),
  });
  // An answer without data counts as a no.
  if (!data?.confirm) return;
  const { room, hour: at } = booking;
  // Reads again after the dialog, as bookings may have changed meanwhile. Room and hour together
  // identify a booking; at avoids hiding the imported hour.
  const others = (await readBookings()).filter((one) => one.room !== room || one.hour !== at);
  await keepBookings(others);
  await redraw();
}

const row = (booking, redraw) =>
  make(
    'li',
    { className: 'mine' },
    make('time', {}, hour(booking.hour)),
    make('span', {}, booking.topic, make('small', {}, nameOf({ id: booking.room }))),
    make('button', { onclick: () => cancel(booking, redraw) }, say('取消', 'Cancel')),
  );

const nothing = () =>
  make(
    'div',
    { className: 'empty' },
    make('img', { src: 'icons/bookings.svg', alt: '' }),
    make('p', {}, say('还没有预订', 'Nothing booked yet')),
    make(
      'button',
      { className: 'main', onclick: () => call('biz.util.switchTab', { url: 'pages/rooms' }) },
      say('找会议室', 'Find a room'),
    ),
  );

export const page = {
  async draw(main) {
    // Sorts a copy by hour; replaceChildren then removes the old list, so drawing again doesn't
    // double it.
    const kept = (await readBookings()).toSorted((one, other) => one.hour - other.hour);
    const redraw = () => page.draw(main);
    main.replaceChildren(
      kept.length
        ? make('ul', { className: 'hours' }, ...kept.map((booking) => row(booking, redraw)))
        : nothing(),
    );
  },
};
