import { getFileExt } from '../../../../shared/shared-utils';

const PROGRAMS = new Set(
  (
    'action app appimage appinstaller application appref-ms appx appxbundle bat bin chm cmd com command ' +
    'cpl csh deb desktop diagcab dll dmg exe gadget hlp hta inf ins jar jnlp js jse ksh lnk mpkg msc msh ' +
    'msi msix msixbundle msp mst osx pif pkg pl ps1 ps2 psc1 py pyw pyz rb reg rpm run scf scpt scr sct ' +
    'settingcontent-ms sh shb sys terminal tool url vb vbe vbs webloc workflow ws wsc wsf wsh xll zsh'
  ).split(' '),
);

/** An app can fetch a file without a question: such a one is only shown, and the user decides. */
export const isProgram = (path: string): boolean =>
  // Windows leaves out what ends a name: "a.exe. " is "a.exe" there.
  PROGRAMS.has(getFileExt(path.replace(/[. ]+$/, '')) ?? '');
