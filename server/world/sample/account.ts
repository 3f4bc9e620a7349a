const CREATED = 1_700_000_000;

/** What an account has that nothing else is told of. */
export const plainAccount = () => ({
  gender: '99',
  sign: '',
  avatar: '',
  tel: '',
  address: '',
  introduction: '',
  hidden: false,
  isBot: false,
  choseOwnPassword: true,
  checksNewDevices: false,
  devices: new Set<string>(),
  disabled: false,
  created: CREATED,
  updated: CREATED,
});
