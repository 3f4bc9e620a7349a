import { endpoints } from '../endpoints';

/** What users do, as the reports of all clients name it. */
const data = endpoints({
  up: {
    uri: 'log/report',
    data: {
      client_dev: '5',
      client_ver: '1.0',
      client_umid: '',
      action: { name: '', extra_info: {}, operate_time: '', result: 'true' },
      timestamp: () => Date.now(),
    },
  },
});

export default { data };
