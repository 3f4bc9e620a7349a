import type { Protocol } from './connection';

export type EngineName = Protocol.Emulation.setUserAgentOverrideParameters;

const SYSTEMS: Partial<Record<NodeJS.Platform, string>> = { darwin: 'macOS', win32: 'Windows' };

/** Whoever changes the agent has to give the rest as well: else pages and servers learn nothing of the engine. */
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
