import { endpoints } from '../endpoints';

export default endpoints(
  {
    get: { uri: 'file/preview', timeout: false },
  },
  'go',
);
