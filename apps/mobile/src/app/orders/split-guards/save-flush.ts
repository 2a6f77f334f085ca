export interface SplitSaves {
  /** Until the saves that are queued so far have settled. */
  readonly waitForQueuedSave: () => Promise<unknown>;
  readonly currentDraftFingerprint: () => string;
  /** Of the last draft that the service accepted. */
  readonly savedDraftFingerprint: () => string | null;
  readonly hasSaveError: () => boolean;
  readonly hasMissingIds: () => boolean;
  /** Queues a save of the current draft and waits for it. */
  readonly retrySave: () => Promise<unknown>;
}

/** Ends once the service holds the latest draft, edits made meanwhile included. Fails with the save that failed. */
export async function flushLatestSplitSave(saves: SplitSaves): Promise<void> {
  let askedForIds = false;
  for (;;) {
    // A queued save that failed shows in `hasSaveError`, and is tried again below.
    await saves.waitForQueuedSave().catch(() => undefined);
    const isSaved = saves.currentDraftFingerprint() === saves.savedDraftFingerprint();
    const lacksIds = saves.hasMissingIds();
    if (isSaved && !lacksIds && !saves.hasSaveError()) return;
    if (isSaved && lacksIds) {
      if (askedForIds) throw new Error('Split checks were saved without check IDs.');
      askedForIds = true;
    }
    await saves.retrySave();
  }
}
