/*
 * Shows the printer diagnostics of the device as cards of facts and lists, with the raw answer as
 * JSON at the end. The screen runs the flow when it opens and again from the button or a pull to
 * refresh, and it draws whatever state the flow holds. An error and an earlier answer can stand
 * together, because a failed run does not clear the findings.
 */
import type { NativePrinterDiagnostics } from '@brivel/device';
import { BusyState, Button, Card, Grid, Notice, Screen, Text } from '@brivel/ui';
import type { ComponentType } from 'react';
import { ABOVE_TAB_BAR, useAppNavigation, useRunningFlow } from '../../common';
import { Fact, PackageItem, ServiceItem, UsbItem } from './diagnostic-items';
import { createDiagnosticsFlow } from './diagnostics-flow';

/** What the device offers for printing, to be read or copied when a built-in printer stays silent. */
export function PrinterDiagnosticsScreen() {
  const navigation = useAppNavigation();
  const [flow, { answer, running, error }] = useRunningFlow(createDiagnosticsFlow);
  // Shared by the button and the pull to refresh. The first run has no answer yet and shows the
  // busy view; later runs show the refresh sign over the old findings.
  const run = () => void flow.run();
  return (
    <Screen
      title="Printer Diagnostics"
      edges={ABOVE_TAB_BAR}
      onBack={() => navigation.goBack()}
      onRefresh={run}
      refreshing={running && answer !== null}
    >
      <Button icon="pulse" label={running ? 'Running...' : 'Run diagnostics'} disabled={running} onPress={run} />
      {running && !answer && <BusyState />}
      {error && (
        <Notice kind="error">
          <Text selectable>{error}</Text>
        </Notice>
      )}
      {answer && <Findings answer={answer} />}
    </Screen>
  );
}

/**
 * Each name is both the label on the screen and the field read from the build, so a new entry must
 * be a field of that type.
 */
const BUILD_FACTS = ['manufacturer', 'brand', 'model', 'device', 'product', 'hardware'] as const;
const FIXED_WIDTH = { fontFamily: 'monospace' } as const;

/**
 * Every part of the answer may be absent, and each card then says so in place of vanishing. The
 * raw list of enabled services is turned into undefined when empty, so that it reads “none”.
 */
function Findings({ answer }: { readonly answer: NativePrinterDiagnostics }) {
  // With no build at all the facts read “none” and the Android line reads “? / SDK ?”.
  const { build = {}, hasWoyouPackage, aidlServices = [] } = answer;
  // Either hint is enough: with the package found and no services, the count shows 0 and the path
  // still reads “AIDL service”.
  const hasPath = hasWoyouPackage || aidlServices.length > 0;
  return (
    <>
      <Card title="Device build">
        <Grid columns={2}>
          {BUILD_FACTS.map((name) => (
            <Fact key={name} label={name} value={build[name]} />
          ))}
        </Grid>
        <Fact label="Android" value={`${build.release ?? '?'} / SDK ${build.sdkInt ?? '?'}`} />
        <Fact label="fingerprint" value={build.fingerprint} />
      </Card>
      <Card title="Built-in printer hints">
        <Fact label="woyou package" value={hasWoyouPackage ? 'found' : 'not found'} />
        <Fact label="AIDL services" value={aidlServices.length} />
        <Fact label="likely built-in path" value={hasPath ? 'AIDL service' : 'not detected yet'} />
      </Card>
      <Card title="AIDL printer services">
        <Items of={aidlServices} as={ServiceItem} empty="No common AIDL printer services resolved." />
      </Card>
      <Card title="PrintServices">
        <Fact label="enabled raw" value={answer.enabledPrintServicesRaw || undefined} />
        <Items of={answer.printServices} as={ServiceItem} empty="No Android PrintService providers resolved." />
      </Card>
      <Card title="USB devices">
        <Items of={answer.usbDevices} as={UsbItem} empty="No USB devices visible to UsbManager." />
      </Card>
      <Card title="Printer-related packages">
        <Items of={answer.packages} as={PackageItem} empty="No package names matched printer/POS keywords." />
      </Card>
      <Card title="Raw diagnostic JSON">
        <Text selectable variant="caption" style={FIXED_WIDTH}>
          {JSON.stringify(answer, null, 2)}
        </Text>
      </Card>
    </>
  );
}

interface ItemsProps<Entry> {
  /**
   * May be undefined, which is shown just like an empty list.
   */
  readonly of: readonly Entry[] | undefined;
  /**
   * Takes an entry’s fields directly as its props, so the list needs no mapping for each kind.
   */
  readonly as: ComponentType<Entry>;
  readonly empty: string;
}

/**
 * Renaming “as” to a capitalised name is what lets JSX treat it as a component. The place serves
 * as key because entries have no id common to all kinds, and the items hold no state that could
 * slip to another row.
 */
function Items<Entry extends object>({ of: entries = [], as: Item, empty }: ItemsProps<Entry>) {
  if (entries.length === 0) return <Text tone="muted">{empty}</Text>;
  return entries.map((entry, place) => <Item key={place} {...entry} />);
}
