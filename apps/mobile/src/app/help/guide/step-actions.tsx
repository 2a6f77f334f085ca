import {
  guidanceMobileTargets,
  type GuidanceScreen,
  mobileGuidanceActionSupported,
  needsRegister,
  type MobileGuidance,
} from '@brivel/guidance';
import type { GuidanceAction } from '@brivel/records';
import { Button, Row } from '@brivel/ui';
import { HelpNotice } from '../help-notices';
import { helpStyles } from '../help-styles';
import { useHelpWords } from '../help-words';
import type { OpenGuide } from './use-guide-session';

const ICONS = { NAVIGATE: 'external', DIAGNOSE: 'sync', DEVICE: 'play' } as const;

const screenOf = ({ target }: GuidanceAction) => guidanceMobileTargets[target ?? ''];

function isEnabled(action: GuidanceAction, help: MobileGuidance): boolean {
  const { context, online, compatible, scope } = help;
  if (help.busy) return false;
  if (action.kind === 'NAVIGATE') {
    const isAllowed = context ? context.allowedActionIds.includes(action.id) : !action.requiredPermission;
    return isAllowed && Boolean(screenOf(action));
  }
  if (!online || !context || !compatible) return false;
  if (action.kind === 'DIAGNOSE') return true;
  return (
    !help.pendingObservation &&
    context.allowedActionIds.includes(action.id) &&
    Boolean(context.actionsEnabled) &&
    (scope.stationId !== null || !needsRegister(action)) &&
    mobileGuidanceActionSupported(action)
  );
}

interface StepActionsProps extends OpenGuide {
  readonly onOpen: (screen: GuidanceScreen) => void;
  readonly onDiagnose: () => void;
}

export function StepActions({ help, step, onOpen, onDiagnose }: StepActionsProps) {
  const { text } = useHelpWords();
  const actions = help.catalog.actions.filter(({ id }) => step.actionIds.includes(id));
  const lacksRegister =
    help.scope.stationId === null && actions.some((action) => action.kind === 'DEVICE' && needsRegister(action));

  function run(action: GuidanceAction): void {
    const screen = screenOf(action);
    if (action.kind === 'DIAGNOSE') onDiagnose();
    else if (action.kind !== 'NAVIGATE') void help.beginDeviceAction(action);
    else if (screen) onOpen(screen);
  }

  if (actions.length === 0) return null;
  return (
    <>
      <Row wrap>
        {actions.map((action) => (
          <Button
            key={action.id}
            variant="secondary"
            icon={ICONS[action.kind]}
            label={text(action.label)}
            disabled={!isEnabled(action, help)}
            onPress={() => run(action)}
            style={helpStyles.sharedButton}
          />
        ))}
      </Row>
      {lacksRegister && <HelpNotice name="chooseRegister" />}
    </>
  );
}
