import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { getUuid } from '../../../shared/values/uuid';

type Files = Record<string, Blob>;

declare global {
  /** Pictures of the drafts by conversation, and all that were in one lately. */
  var _draftImgsCache: Record<string, Files> | undefined;
  var _loaclImgsCahe: Files | undefined;
  interface Blob {
    /** Names a picture in a draft. */
    _draftId?: string;
  }
}

/**
 * Removed pictures may stay on the disk for a moment, but new ones are written at once: the window
 * may close.
 */
const REMOVAL_DELAY = 2000;
/** So long a picture that was taken out of a draft can be put back into one. */
const KEPT_MS = 300_000;

/** Several users of this client may write to the same person. */
const entryOf = (id: string): string => `${loginText('uid')}/${id}`;

/** The pictures in drafts: here, and in the page database for the next start. */
export function draftFiles() {
  globalThis._draftImgsCache ??= {};
  globalThis._loaclImgsCahe ??= {};
  const drafts = globalThis._draftImgsCache;
  const recent = globalThis._loaclImgsCahe;
  const writes = new Map<string, ReturnType<typeof setTimeout>>();
  const farewells = new Map<string, ReturnType<typeof setTimeout>>();

  function write(id: string, delay = 0): void {
    const sid = entryOf(id);
    clearTimeout(writes.get(sid));
    const run = (): void => {
      writes.delete(sid);
      const files = drafts[sid];
      void (files
        ? pageDatabase().writeDraftFiles({ sid, files })
        : pageDatabase().delDraftFiles(sid));
    };
    writes.set(sid, setTimeout(run, delay));
  }

  function hold(id: string, fileId: string, file: Blob): void {
    clearTimeout(farewells.get(fileId));
    farewells.delete(fileId);
    file._draftId = fileId;
    recent[fileId] = file;
    drafts[entryOf(id)] = { ...drafts[entryOf(id)], [fileId]: file };
  }

  function release(fileId: string): void {
    clearTimeout(farewells.get(fileId));
    farewells.set(
      fileId,
      setTimeout(() => {
        farewells.delete(fileId);
        delete recent[fileId];
      }, KEPT_MS),
    );
  }

  function getDraftFidByFile(file: Blob, id: string): string {
    const fileId = file._draftId ?? getUuid();
    if (!drafts[entryOf(id)]?.[fileId]) {
      hold(id, fileId, file);
      write(id);
    }
    return fileId;
  }

  return {
    getDraftFidByFile,

    getFileByDraftfId(fileId: string, id: string): Blob | undefined {
      const file = recent[fileId];
      if (file) getDraftFidByFile(file, id);
      return file ?? drafts[entryOf(id)]?.[fileId];
    },

    /** Forgets the pictures that the conversation's draft doesn't show any more. */
    keepOnly(id: string, fileIds: readonly string[]): void {
      const held = drafts[entryOf(id)];
      if (!held) return;
      const gone = Object.keys(held).filter((fileId) => !fileIds.includes(fileId));
      if (gone.length === 0) return;
      gone.forEach(release);
      const left = Object.entries(held).filter(([fileId]) => fileIds.includes(fileId));
      if (left.length > 0) drafts[entryOf(id)] = Object.fromEntries(left);
      else delete drafts[entryOf(id)];
      // A waiting write already includes this change.
      if (!writes.has(entryOf(id))) write(id, REMOVAL_DELAY);
    },

    /** Gets the named pictures from the last start. */
    async load(id: string, fileIds: readonly string[]): Promise<void> {
      const sid = entryOf(id);
      if (fileIds.every((fileId) => drafts[sid]?.[fileId])) return;
      const answer = await pageDatabase().readDraftFiles(sid);
      const stored = ('result' in answer && answer.result?.files) || {};
      for (const fileId of fileIds) {
        const file = stored[fileId];
        if (file && sid === entryOf(id) && !drafts[sid]?.[fileId]) hold(id, fileId, file);
      }
    },
  };
}
