import { readPatiently } from '@brivel/core';
import { asRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';

/** What the service last said of one business on this device. */
export interface StepsPassed {
  readonly ownerSetup: boolean;
  readonly policy: boolean;
}

const keyOf = (tenant: string | null) => `brivel_mobile_steps_passed:${tenant ?? ''}`;

/** A running shop whose status can't be read must not be sent back to a step that it has passed. Never fails. */
export const stepsPassed = {
  async read(tenant: string | null): Promise<StepsPassed> {
    const stored = asRecord(
      parseJson(await readPatiently(() => device.storage.getItem(keyOf(tenant))).catch(() => null)),
    );
    return { ownerSetup: stored.ownerSetup === true, policy: stored.policy === true };
  },

  async write(tenant: string | null, steps: StepsPassed): Promise<void> {
    await device.storage
      .setItem(keyOf(tenant), JSON.stringify(steps))
      .catch((error: unknown) =>
        device.log.warn('The steps that this business has passed could not be stored.', error),
      );
  },
};
