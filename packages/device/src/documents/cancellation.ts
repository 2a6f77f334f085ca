import { isRecord } from '../unknown';

const CANCELLED = 'E_DOCUMENT_CANCELLED';

export const documentCancelled = (): Error => Object.assign(new Error('Nothing was chosen.'), { code: CANCELLED });

/** The person backed out of a picker. */
export const isDocumentCancelled = (error: unknown): boolean => isRecord(error) && error.code === CANCELLED;
