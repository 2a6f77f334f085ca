import type { GuidanceCatalog } from '@brivel/records';
import { CATALOG_CONTENT } from './content';
import { bundledGuidanceCatalogHash } from './content-hash';

/** Shown until the service's catalog has arrived, and whenever that can't be had. */
export const bundledGuidanceCatalog: GuidanceCatalog = { ...CATALOG_CONTENT, contentHash: bundledGuidanceCatalogHash };
