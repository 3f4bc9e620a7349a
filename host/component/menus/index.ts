import {
  app,
  BrowserWindow,
  dialog,
  Menu,
  type MenuItemConstructorOptions,
  nativeImage,
  shell,
} from 'electron';
import { displayName, productSite } from '../../config';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { fitToZoom } from '../window/minimum';
import { tellPage } from '../window/tell-page';
import { setContextZoomFactor, type ZoomAction } from './zoom';

type Entry = MenuItemConstructorOptions;

const separator: Entry = { type: 'separator' };

/** The application menu. Where no menu bar shows, it still carries the keyboard shortcuts. */
export function initMenus(main: MainLogic): void {
  Menu.setApplicationMenu(Menu.buildFromTemplate(menuTemplate(main)));
}

function menuTemplate(main: MainLogic): Entry[] {
  const macOnly = { visible: system.isMac };
  /** Keys that the system reserves elsewhere. */
  const onMac = (accelerator: string) => (system.isMac ? { accelerator } : {});
  const tellMain = (channel: 'checkUpdate' | 'setting' | 'searchCommand') => () => {
    const win = main.mainWindow;
    if (!win || win.webContents.isDestroyed()) return;
    win.plCustomizedShow();
    tellPage(win.webContents, channel, 'true');
  };

  const product: Entry[] = [
    { label: `关于${displayName}`, role: 'about', ...macOnly },
    { label: '检查更新', click: tellMain('checkUpdate') },
    separator,
    { label: '偏好设置', accelerator: 'CmdOrCtrl+,', click: tellMain('setting') },
    {
      label: '打开官网',
      visible: productSite !== '',
      click: () => void shell.openExternal(productSite),
    },
    { label: '服务', role: 'services', submenu: [] },
    separator,
    { label: `隐藏${displayName}`, role: 'hide', ...onMac('Command+H') },
    { label: '隐藏其它', role: 'hideOthers', ...onMac('Command+Alt+H') },
    { label: '显示全部', role: 'unhide' },
    separator,
    { label: '退出', ...onMac('Command+Q'), click: () => app.quit() },
  ];

  const edit: Entry[] = [
    { label: '撤销', accelerator: 'CmdOrCtrl+Z', role: 'undo' },
    { label: '恢复', accelerator: 'CmdOrCtrl+Y', role: 'redo' },
    separator,
    { label: '剪切', accelerator: 'CmdOrCtrl+X', role: 'cut' },
    { label: '复制', accelerator: 'CmdOrCtrl+C', role: 'copy' },
    { label: '粘贴', accelerator: 'CmdOrCtrl+V', role: 'paste' },
    separator,
    { label: '全选', accelerator: 'CmdOrCtrl+A', role: 'selectAll' },
    separator,
    {
      label: '设置托盘图标',
      ...macOnly,
      click: () => choosePicture((path) => main.tray?.setImage(nativeImage.createFromPath(path))),
    },
    {
      label: '设置程序坞图标',
      ...macOnly,
      click: () => choosePicture((path) => app.dock?.setIcon(path)),
    },
  ];

  const view: Entry[] = [
    { label: '重新加载', accelerator: 'CmdOrCtrl+R', click: reloadWithoutCache },
    { label: '查找', accelerator: 'CmdOrCtrl+F', click: tellMain('searchCommand') },
    separator,
    {
      label: '开发者工具',
      accelerator: 'Alt+CmdOrCtrl+I',
      click: () => BrowserWindow.getFocusedWindow()?.webContents.toggleDevTools(),
    },
  ];

  const zoom = (label: string, action: ZoomAction, accelerator: string): Entry => ({
    label,
    accelerator,
    click: () => {
      const win = BrowserWindow.getFocusedWindow();
      setContextZoomFactor(action, win);
      if (win && !win.isDestroyed()) fitToZoom(main, win.webContents);
    },
  });
  /** Keys only: "=" lies on the key of "+". */
  const hidden = { visible: false, acceleratorWorksWhenHidden: true };
  const window: Entry[] = [
    {
      label: '进入或退出全屏',
      accelerator: system.isMac ? 'Control+Command+F' : 'Alt+Ctrl+F',
      role: 'togglefullscreen',
    },
    { label: '最小化窗口', accelerator: 'CmdOrCtrl+M', role: 'minimize' },
    { label: '关闭窗口', accelerator: 'CmdOrCtrl+W', role: 'close' },
    separator,
    zoom('内容放大', 'in', 'CmdOrCtrl+Plus'),
    { ...zoom('内容放大', 'in', 'CmdOrCtrl+='), ...hidden },
    ...(system.isMac ? [{ ...zoom('内容放大', 'in', 'Command+Shift+='), ...hidden }] : []),
    zoom('内容缩小', 'out', 'CmdOrCtrl+-'),
    zoom('内容复原', 'reset', 'CmdOrCtrl+0'),
    separator,
    { label: '缩放窗口', role: 'zoom', ...macOnly },
  ];

  return [
    { label: displayName, submenu: product },
    { label: '编辑', submenu: edit },
    { label: '查看', submenu: view },
    { label: '窗口', role: 'window', submenu: window },
  ];
}

async function reloadWithoutCache(): Promise<void> {
  const win = BrowserWindow.getFocusedWindow();
  if (!win) return;
  await win.webContents.session.clearCache();
  if (!win.isDestroyed()) win.reload();
}

async function choosePicture(use: (path: string) => void): Promise<void> {
  const { filePaths } = await dialog.showOpenDialog({
    properties: ['openFile'],
    filters: [{ name: 'Images', extensions: ['jpg', 'png', 'svg', 'ico'] }],
  });
  if (filePaths[0]) use(filePaths[0]);
}
