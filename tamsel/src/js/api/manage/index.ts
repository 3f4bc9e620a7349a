import admin from './admin-api';
import advertise from './advertise-api';
import app from './app-api';
import bot from './bot-api';
import carousel from './carousel-api';
import cloud from './cloud-api';
import corp from './corp-api';
import custom from './custom-api';
import dept from './dept-api';
import erasure from './erasure-api';
import group from './group-api';
import hide from './hide-api';
import home from './home';
import img from './img-api';
import importApi from './import-api';
import ldap from './ldap-api';
import log from './log-api';
import login from './login-api';
import plugin from './plugin-api';
import search from './search-api';
import secret from './secret-api';
import user from './user-api';
import workportal from './workportal-api';
import worktable from './worktable-api';

export default {
  corp,
  dept,
  login,
  user,
  img,
  secret,
  app,
  hide,
  admin,
  import: importApi,
  group,
  log,
  bot,
  erasure,
  ldap,
  home,
  carousel,
  cloud,
  worktable,
  workportal,
  advertise,
  search,
  custom,
  plugin,
};
