import { createCannabisZplBySize } from './cannabis/fixed-cannabis';
import { materializeUniversalSymbol } from './cannabis/symbol-drawing';
import { labelOf } from './label-kind';
import type { LabelJob } from './label.types';
import { createCouponZpl } from './text/coupon';
import { createRestaurantFoodPrepZPLData } from './text/fixed-food-prep';
import { createPlainTextZPLData, createRestaurantZPLData } from './text/fixed-text';

/** The older route, which knows no printer: the content picks the layout, and the size its measures. */
export function buildZplFromJobRaw(job: LabelJob): string {
  const { kind, content } = labelOf(job.content);
  switch (kind) {
    case 'coupon':
      return createCouponZpl({ ...job, content });
    case 'plainText':
      return createPlainTextZPLData({ ...job, content });
    case 'foodPrep':
      return createRestaurantFoodPrepZPLData({ ...job, content });
    case 'restaurant':
      return createRestaurantZPLData({ ...job, content });
    case 'cannabis':
      return createCannabisZplBySize({ ...job, content });
  }
}

export const buildZplFromJob = (job: LabelJob): string => materializeUniversalSymbol(buildZplFromJobRaw(job));
