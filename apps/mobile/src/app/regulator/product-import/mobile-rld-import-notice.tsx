import { useStore } from '@brivel/core';
import { useEffect } from 'react';
import { useFlowInstance } from '../../common';
import { JobNotice, ReviewNotice, SyncNotice } from './floating-notices';
import { createImportNoticeFlow } from './import-notice-flow';
import { ReviewWorkspace } from './review-workspace';

/** Stands once above all screens, so that an import can be left and found again. */
export function MobileRldImportNotice() {
  const flow = useFlowInstance(createImportNoticeFlow);
  useEffect(() => flow.start(), [flow]);
  const review = useStore(flow, (state) => state.review);
  const job = useStore(flow, (state) => state.job);
  const isCatalogSyncing = useStore(flow, (state) => state.isCatalogSyncing);

  function notice() {
    if (job) return <JobNotice flow={flow} job={job} />;
    if (review?.open) return null;
    if (review?.rows.length) return <ReviewNotice review={review} />;
    return isCatalogSyncing && <SyncNotice />;
  }

  return (
    <>
      {notice()}
      {review?.open && <ReviewWorkspace flow={flow} review={review} />}
    </>
  );
}
