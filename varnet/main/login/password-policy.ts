const PRINTABLE = /^[ -~]+$/;

const KINDS = [/[A-Z]/, /[a-z]/, /\d/, /[^A-Za-z\d]/];

/** Lengths, and how many kinds of characters a password needs, by the server's security level. */
const LEVELS: Record<string, { from: number; kinds: number }> = {
  0: { from: 6, kinds: 0 },
  1: { from: 8, kinds: 3 },
};

const STRICTEST = { from: 8, kinds: 4 };
const LONGEST = 20;

export const PasswordPolicy = {
  checkPasswordtype(password: string, level: string | number): boolean {
    const { from, kinds } = LEVELS[String(level)] ?? STRICTEST;
    if (password.length < from || password.length > LONGEST || !PRINTABLE.test(password))
      return false;
    return KINDS.filter((kind) => kind.test(password)).length >= kinds;
  },
};
