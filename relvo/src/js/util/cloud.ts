/*
 * Finds the cloud part of a 64-bit id by testing its bit fields, and compares ids by that part. An
 * id becomes a bigint on first need; masks then tell which layout it fits, and the first that fits
 * gives the part. The result is kept per id in a map that all instances share, so a known id isn't
 * parsed again. An id that fits no layout gives "0".
 */
import { geData } from '../web/data-handle/main/ge-data';

/** The fields of a 64-bit id, as hexadecimal masks. */
const idMask = {
  INCR_TEST_64: 'FFFFFFFF',
  SHORT_INCR_TEST_64: 'FFFFFFF',
  SHORT_INSTANCE_ID_TEST: 'F0000000',
  SHORT_CLOUD_ID_TEST: 'FFFF00000000',
  SHORT_UNUSE_HIGH_AREA: 'FFFF000000000000',
  INSTANCE_ID_TEST: 'FF000000000',
  CLOUD_ID_TEST: 'FFFF00000000000',
  ADD_CLOUD_FLAG_TEST: '1000000000000000',
  UNUSE_HIGH_AREA: 'E000000000000000',
  NORMAL_UNUSE_HIGH_AREA: 'F000000000000000',
};

type Id = string | number | undefined;

// Groups and search hits ask for the same few ids again and again.
const cloudIds = new Map<Id, string>();

/**
 * Anything but plain digits, such as an absent id, counts as 0n; BigInt would throw on the text
 * "undefined".
 */
const toBigInt = (id: Id): bigint => (/^\d+$/.test(String(id)) ? BigInt(String(id)) : 0n);

/** A 64-bit id seen as the organisation cloud that it belongs to. */
export class Cloud {
  readonly id: Id;
  #big: bigint | undefined;

  constructor(id: Id) {
    this.id = id;
  }

  get big(): bigint {
    this.#big ??= toBigInt(this.id);
    return this.#big;
  }

  and(mask: string): bigint {
    return this.big & BigInt(`0x${mask}`);
  }

  has(mask: string): boolean {
    return this.and(mask) !== 0n;
  }

  none(mask: string): boolean {
    return this.and(mask) === 0n;
  }

  get isShort(): boolean {
    return this.big > 0n && this.big <= 0xffffffffn;
  }

  /**
   * Bits 48 to 63 must be clear, and the cloud (32 to 47), the instance (28 to 31) and the
   * increment (0 to 27) must each be more than zero.
   */
  get isShort64(): boolean {
    return (
      this.none(idMask.SHORT_UNUSE_HIGH_AREA) &&
      this.has(idMask.SHORT_CLOUD_ID_TEST) &&
      this.has(idMask.SHORT_INSTANCE_ID_TEST) &&
      this.has(idMask.SHORT_INCR_TEST_64)
    );
  }

  get isCloudFlag(): boolean {
    return (
      this.none(idMask.UNUSE_HIGH_AREA) &&
      this.has(idMask.ADD_CLOUD_FLAG_TEST) &&
      this.has(idMask.CLOUD_ID_TEST) &&
      this.has(idMask.INCR_TEST_64)
    );
  }

  get isNormal(): boolean {
    return (
      this.none(idMask.NORMAL_UNUSE_HIGH_AREA) &&
      this.has(idMask.CLOUD_ID_TEST) &&
      this.has(idMask.INSTANCE_ID_TEST) &&
      this.has(idMask.INCR_TEST_64)
    );
  }

  get short64(): bigint {
    return this.and(idMask.SHORT_CLOUD_ID_TEST) >> 32n;
  }

  get cloudFlag(): bigint {
    return this.and(idMask.CLOUD_ID_TEST) >> 44n;
  }

  get normal(): bigint {
    return this.and(idMask.CLOUD_ID_TEST) >> 44n;
  }

  get cloudId(): string {
    const known = cloudIds.get(this.id);
    if (known !== undefined) return known;
    const cloudId = String(this.#cloudPart());
    cloudIds.set(this.id, cloudId);
    return cloudId;
  }

  /** Are both ids of the same cloud? */
  isEq(other: Id = geData.cid): boolean {
    // Two ids without a cloud both give "0" and so count as equal.
    return this.cloudId === new Cloud(other).cloudId;
  }

  // An id may pass several tests; the order decides.
  #cloudPart(): bigint {
    if (this.isShort) return 0n;
    // A normal id with a cloud below 16 has nothing above bit 47, so it may pass this test too; it
    // must come before the normal one.
    if (this.isShort64) return this.short64;
    if (this.isCloudFlag) return this.cloudFlag;
    if (this.isNormal) return this.normal;
    return 0n;
  }
}
