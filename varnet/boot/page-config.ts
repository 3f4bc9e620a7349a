import settings from '../../settings.json';

// Without a product site in the deployment, links to it are hidden.
const hideSite = settings.productSite ? '0' : '1';

/** The product's switches. Every value is a text. */
const DEFAULTS = {
  client_ver: '6.13.6',
  web_title: 'Pellin',
  show_login: '0',
  workportal: '0',
  message: '1',
  contact: '1',
  workbench: '1',
  schedule: '0',
  default_go: 'message',
  server_ip: settings.server,
  show_server_ip: '1',
  modify_pass: '1',
  password_limit: '1',
  conference: '1',
  hide_ver_log_item: hideSite,
  hide_website_item: hideSite,
  auth_transparent: '',
  login_type: '1',
  plugin: '0',
  workportal_only: '0',
  QRCode_login: settings.firstLoginView === 'qr' ? '1' : '0',
  oauth_login: '0',
  oauth_url: settings.oauthSite,
  slice_upload: '1',
  show_company_numbers: '0',
  show_department_numbers: '0',
};

/** The switches for this start of the page: the installed version and the address may change some. */
export function pageConfig(address: string, clientVersion?: string): Record<string, string> {
  const config = { ...DEFAULTS };
  if (clientVersion) config.client_ver = clientVersion;
  // A plain search of the text, so that the parameter may stand in the query or behind the "#".
  if (address.includes('qrcode=0')) config.QRCode_login = '0';
  else if (address.includes('qrcode=1')) config.QRCode_login = '1';
  return config;
}
