import { createChangeSignal } from '@brivel/core';

const changes = createChangeSignal();

export const subscribePrinterSettingsChanged = changes.subscribe;
export const notifyPrinterSettingsChanged = changes.notify;
