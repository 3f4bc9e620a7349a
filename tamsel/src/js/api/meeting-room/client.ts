import { endpoints } from '../endpoints';

export default endpoints({
  listWaitBook: 'v1/meetingroom/listRoomByBookingDate',
  getWaitBookRoom: 'v1/meetingroom/getRoomByBookingDate',
  listBooked: 'v1/meetingroom/listMyBookingData',
  book: 'v1/meetingroom/booking',
  cancelBook: 'v1/meetingroom/cancelBooking',
});
