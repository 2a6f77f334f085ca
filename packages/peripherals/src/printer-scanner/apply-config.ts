/*
 * Brings the stored printer settings in line with a scanner configuration. It reads what is
 * stored, collects a write for each value that differs and then runs these one after another, so a
 * repeated configuration stores nothing. The caller's isCurrent is asked again after the waits,
 * which lets a configuration that was overtaken stop midway. Listeners are notified once, after
 * the last write.
 */
import { createWriteChain } from '@brivel/core';
import { isPositiveId, trimmedText } from '@brivel/core/values';
import {
  DEFAULT_PRINTER_PORT,
  loadPrinterHostedScannerEnabled,
  loadReceiptNetworkModel,
  loadTcpConfig,
  notifyPrinterSettingsChanged,
  savePrinterHostedScannerEnabled,
  saveReceiptNetworkModel,
  saveTcpConfig,
} from '@brivel/printing';
import { isMcPrint3Model } from '@brivel/receipts';
import type { NativeStarScannerConfig } from '@brivel/records';

export interface ScannerConfigAnswer {
  /** The device's settings now match the configuration. */
  readonly applied: boolean;
  readonly changed: boolean;
}

/**
 * A write is held back as a function, so that nothing is stored until the whole list is known and
 * isCurrent was asked again.
 */
type Write = () => Promise<void>;

export const NOT_APPLIED: ScannerConfigAnswer = { applied: false, changed: false };

/**
 * Shared by all callers, so that each configuration compares itself with what the one before it
 * has stored.
 */
const onWriteChain = createWriteChain();

/** Null for a configuration that names no usable printer. */
async function writesToEnable(config: NativeStarScannerConfig, isOn: boolean): Promise<Write[] | null> {
  const host = trimmedText(config.host);
  if (!host || !isMcPrint3Model(config.model)) return null;
  // A missing port, or one such as 70000 that is beyond the TCP range, becomes the default.
  const port = isPositiveId(config.port) && config.port <= 65_535 ? config.port : DEFAULT_PRINTER_PORT;
  const [stored, model] = await Promise.all([loadTcpConfig(), loadReceiptNetworkModel()]);

  const writes: Write[] = [];
  // With nothing stored the host is undefined and differs from the non-empty one, so the port of a
  // null is not read.
  if (stored?.host !== host || stored.port !== port) writes.push(() => saveTcpConfig(host, port));
  if (model !== 'mC-Print3') writes.push(() => saveReceiptNetworkModel('mC-Print3'));
  // Comes last, so that scanning is switched on only after the address and model are stored.
  if (!isOn) writes.push(() => savePrinterHostedScannerEnabled(true));
  return writes;
}

async function apply(config: NativeStarScannerConfig, isCurrent: () => boolean): Promise<ScannerConfigAnswer> {
  const isOn = await loadPrinterHostedScannerEnabled();
  if (!isCurrent()) return NOT_APPLIED;
  // Switching off leaves the address and model stored, for they serve the receipts as well.
  const writesToDisable = isOn ? [() => savePrinterHostedScannerEnabled(false)] : [];
  const writes = config.enabled ? await writesToEnable(config, isOn) : writesToDisable;
  // Null means unusable, while an empty list goes on and is answered as applied but unchanged.
  if (!writes || !isCurrent()) return NOT_APPLIED;

  for (const write of writes) {
    await write();
    if (!isCurrent()) return { applied: false, changed: true };
  }
  const changed = writes.length > 0;
  if (changed) notifyPrinterSettingsChanged();
  return { applied: true, changed };
}

/** Stores the web register's wish in the device's printer settings. One runs at a time in the whole app. */
export function applyNativeStarScannerConfig(
  config: NativeStarScannerConfig,
  isCurrent: () => boolean = () => true,
): Promise<ScannerConfigAnswer> {
  return onWriteChain(() => apply(config, isCurrent));
}
