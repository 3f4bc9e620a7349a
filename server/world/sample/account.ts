const CREATED = 1_700_000_000;

/** The default fields of a sample account. */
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
