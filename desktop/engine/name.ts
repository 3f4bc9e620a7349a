import type { Protocol } from './connection';

export type EngineName = Protocol.Emulation.setUserAgentOverrideParameters;

const SYSTEMS: Partial<Record<NodeJS.Platform, string>> = { darwin: 'macOS', win32: 'Windows' };

/**
 * The user agent with its metadata. If only the first is set, pages and servers get no name of the
 * engine.
 */
export function nameFor({ agent, version }: { agent: string; version: string }): EngineName {
  const [major = ''] = version.split('.');
  return {
    userAgent: agent,
    userAgentMetadata: {
      brands: [{ brand: 'Chromium', version: major }],
      fullVersionList: [{ brand: 'Chromium', version }],
      platform: SYSTEMS[process.platform] ?? 'Linux',
      platformVersion: '',
      architecture: process.arch.startsWith('arm') ? 'arm' : 'x86',
      bitness: process.arch.endsWith('64') ? '64' : '32',
      model: '',
      mobile: false,
    },
  };
}
