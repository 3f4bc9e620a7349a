import { getText } from '../../../shared/lang';
import { record, text } from '../../../shared/values/read';
import type { MeetingFailure } from '../../store/meetings';

/** A failure with what has caused it. */
export interface MediaFailure extends MeetingFailure {
  err?: unknown;
}

const DEVICES = {
  microphone: () => getText('conference.microphone', '麦克风'),
  camera: () => getText('conference.camera', '摄像头'),
};

export type Device = keyof typeof DEVICES;

/** That the application may not use these devices. */
export function noAccess(devices: readonly Device[], joint: '和' | '与' = '和'): string {
  const word = joint === '和' ? getText('conference.and', '和') : getText('conference.with', '与');
  const names = devices.map((device) => DEVICES[device]()).join(word);
  const [start, end] = [
    getText('conference.noAccess', '应用未被授权'),
    getText('conference.noAccessEnd', '的访问权限，请在系统偏好设置中授权访问权限。'),
  ];
  return start + names + end;
}

/** That a device is there no more, or not for this application: somebody else has it. */
export const noDevice = (device: Device): string =>
  device === 'camera'
    ? getText('conference.error.camera', '摄像头不可用，请检查是否已连接或被其他程序占用。')
    : getText('conference.error.microphone', '麦克风不可用，请检查是否已连接或被其他程序占用。');

/** What an error says, whatever was thrown. */
export const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : (text(record(error).message) ?? String(error));
