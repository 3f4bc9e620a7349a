/*
 * Names the signer of an installer package by asking the platform's own tool, and turns the result
 * into a message or nothing. `checkPublisher` picks the tool through `findSigner`, and each tool
 * runs as a child process through `readProgram`. A missing signer, a different one and a failed
 * check each end in a text, so only an exact match with `publisher` gives undefined.
 */
import { fill } from '../../../words/fill';
import { publisher } from '../../config';
import { words } from '../../language';
import { system } from '../../system';
import { readProgram, reason } from './run-program';

/** Says why a package must not be run, or nothing when the system vouches for our publisher's signature. */
export type PackageCheck = (path: string) => Promise<string | undefined>;

export const checkPublisher: PackageCheck = async (path) => {
  try {
    const signer = await findSigner(path);
    if (signer === publisher) return undefined;
    const { otherSigner, notSigned } = words().host.package;
    return signer ? fill(otherSigner, [signer, publisher]) : notSigned;
  } catch (error) {
    return fill(words().host.package.notChecked, [reason(error)]);
  }
};

/** The name in a signature that the system trusts. */
function findSigner(path: string): Promise<string | undefined> {
  if (system.isWindows) return authenticodeSigner(path);
  // On systems other than Windows and macOS no tool is asked, so the check answers `notSigned` for
  // each package there.
  if (!system.isMac) return Promise.resolve(undefined);
  return path.endsWith('.pkg') ? installerSigner(path) : codeSigner(path);
}

/** The path travels in the environment: as a part of the command it could say anything. */
async function authenticodeSigner(path: string): Promise<string | undefined> {
  const script = `$s = Get-AuthenticodeSignature -LiteralPath $env:PELLIN_PACKAGE
if ($s.Status -eq 'Valid') { $s.SignerCertificate.GetNameInfo('SimpleName', $false) }`;
  const { code, text } = await readProgram(
    'powershell.exe',
    ['-NoProfile', '-NonInteractive', '-Command', script],
    { PELLIN_PACKAGE: path },
  );
  // The script prints nothing unless the status is Valid, so empty output counts as no signer.
  return code === 0 ? text.trim() || undefined : undefined;
}

async function installerSigner(path: string): Promise<string | undefined> {
  const { code, text } = await readProgram('pkgutil', ['--check-signature', path]);
  const isTrusted =
    /Status: signed by a (developer certificate issued by Apple|certificate trusted)/;
  if (code !== 0 || !isTrusted.test(text)) return undefined;
  // A line "1. Developer ID Installer: Acme (AB12)" gives "Acme". Without such a line the result
  // is undefined, which is reported as not signed.
  return text.match(/1\. Developer ID Installer: (.+) \(\w+\)/)?.[1];
}

async function codeSigner(path: string): Promise<string | undefined> {
  // The leading "=" makes `codesign` read the requirement from the argument itself and not from a
  // file of that name.
  const rule = `=anchor apple generic and certificate leaf[subject.O] = ${JSON.stringify(publisher)}`;
  const { code } = await readProgram('codesign', [
    '--verify',
    '--deep',
    '--strict',
    '-R',
    rule,
    path,
  ]);
  // `codesign` only answers yes or no here, so a bundle of another publisher is reported as not
  // signed, not by its signer's name.
  return code === 0 ? publisher : undefined;
}
