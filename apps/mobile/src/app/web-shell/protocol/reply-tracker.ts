/** Lets each request id through once, and keeps a reply with the page load that asked for it. */
export function createHostedReplyTracker(limit = 2048) {
  const documentOf = new Map<string, number>();
  let document = 0;

  return {
    nextDocument(): void {
      document++;
    },

    /** False for an id that has been seen. */
    remember(requestId?: string | null): boolean {
      if (!requestId) return true;
      if (documentOf.has(requestId)) return false;
      documentOf.set(requestId, document);
      const [oldest] = documentOf.size > limit ? documentOf.keys() : [];
      if (oldest !== undefined) documentOf.delete(oldest);
      return true;
    },

    canReply: (requestId?: string | null): boolean => !requestId || documentOf.get(requestId) === document,
  };
}
