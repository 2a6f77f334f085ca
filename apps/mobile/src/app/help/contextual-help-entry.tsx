// No caller in the app.
import type { GuidanceResourceIds } from '@brivel/api';
import { guideForMobileScreen } from '@brivel/guidance';
import { Button, Row } from '@brivel/ui';
import { menuBoardNavigationRef as navigation, openMobileGuidedHelp } from '../common';
import { useHelpWords } from './help-words';

interface ContextualHelpEntryProps {
  readonly screen: string;
  readonly guideId?: string;
  readonly resourceIds?: GuidanceResourceIds;
}

function openHelpCenter(): void {
  if (navigation.isReady()) navigation.navigate('HelpCenter');
}

/** The way into help from a screen. Only the settings hub has room for it. */
export function ContextualHelpEntry({ screen, guideId, resourceIds }: ContextualHelpEntryProps) {
  const { copy } = useHelpWords();
  if (screen !== 'SettingsHub') return null;
  const guide = guideId ?? guideForMobileScreen(screen);
  return (
    <Row justify="flex-end" wrap>
      {guide ? (
        <Button
          variant="secondary"
          icon="wrench"
          label={copy('troubleshoot')}
          onPress={() => openMobileGuidedHelp(guide, resourceIds)}
        />
      ) : null}
      <Button variant="secondary" icon="help" label={copy('help')} onPress={openHelpCenter} />
    </Row>
  );
}
