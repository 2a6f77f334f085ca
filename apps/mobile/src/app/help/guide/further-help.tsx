import { device } from '@brivel/device';
import { guidanceText } from '@brivel/guidance';
import { Button, Stack } from '@brivel/ui';
import { useHelpWords } from '../help-words';
import type { OpenGuide } from './use-guide-session';

function diagnosticSummary({ help, guide, session }: OpenGuide, locale: string): string {
  const findings = help.findings.map(({ checkId, status, source, checkedAt, summary }) => ({
    checkId,
    status,
    source,
    checkedAt,
    summary: guidanceText(summary, locale),
  }));
  const { storeId, stationId } = help.scope;
  return JSON.stringify(
    { guide: guide.id, version: guide.version, storeId, stationId, status: session.status, findings },
    null,
    2,
  );
}

const noteFailure = (error: unknown) => device.log.warn('The diagnostic summary could not be passed on.', error);

/** For when the guide doesn't solve it. */
export function FurtherHelp(open: OpenGuide) {
  const { help, session } = open;
  const { locale, copy } = useHelpWords();
  const summary = () => diagnosticSummary(open, locale);
  return (
    <Stack gap="xs">
      <Button
        variant="secondary"
        icon={session.status === 'UNRESOLVED' ? 'check' : 'flag'}
        label={copy('unresolved')}
        disabled={help.busy}
        onPress={() => void help.update({ status: 'UNRESOLVED' })}
      />
      <Button
        variant="quiet"
        icon="copy"
        label={copy('export')}
        onPress={() => void device.clipboard.setString(summary()).catch(noteFailure)}
      />
      <Button
        variant="quiet"
        icon="share"
        label={copy('share')}
        onPress={() => void device.share.share({ message: summary() }).catch(noteFailure)}
      />
    </Stack>
  );
}
