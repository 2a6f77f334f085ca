/*
 * Shows one station's setup with a row for each of its templates. Status and available buttons are
 * derived at each render from the setup, the flow's approval and the station that prints without
 * templates. Presses go to the flow or its workspace, and `busy` disables them all while a task
 * runs. People who aren't managers can only view.
 */
import type { PrintSetup, PrintTemplateSummary } from '@brivel/printing';
import { Divider, Row, SectionCard, SmallButton, Stack, Text } from '@brivel/ui';
import { approvalCovers, type TemplatesFlow, type TemplatesState } from './templates-flow';

interface SetupCardProps {
  readonly flow: TemplatesFlow;
  readonly state: TemplatesState;
  readonly setup: PrintSetup;
  readonly isManager: boolean;
}

/**
 * Use is checked before selection, since a selected revision prints nothing while existing
 * printing is on. The selected original therefore reads "Previously selected · existing printing"
 * on such a station and "Active original" elsewhere.
 */
function statusOf(isOriginal: boolean, isSelected: boolean, isInUse: boolean): string {
  if (!isInUse) return isSelected ? 'Previously selected · existing printing' : 'Saved revision · existing printing';
  if (!isSelected) return 'Saved revision';
  return isOriginal ? 'Active original' : 'Active';
}

export function SetupCard({ flow, state: { busy, approval, plainStationId }, setup, isManager }: SetupCardProps) {
  const { workspace } = flow;
  // Both flags are needed before the setup can count as in use.
  const isEnrolled = setup.enrolled && setup.templatesEnabled;
  // `plainStationId` is the station whose device still prints without templates. Only that
  // station's card is affected; an enrolled setup of another station still shows as in use.
  const isInUse = isEnrolled && setup.stationId !== plainStationId;
  // Builds the props that the buttons have in common. `isOffered` disables a button without hiding
  // it, and `void` drops the result, as outcomes arrive through the flow's state.
  const action = (label: string, act: () => Promise<unknown>, isOffered = true) => ({
    label,
    disabled: busy || !isOffered,
    onPress: () => void act(),
  });

  function templateRow(template: PrintTemplateSummary) {
    const { protectedBase: isOriginal, name } = template;
    // A template counts as selected by its newest revision, not by its id: with head "r2" and
    // active revision "r1" it reads as a saved revision.
    const isSelected = template.headRevisionId === setup.activeRevisionId;
    // Activation needs an approval for this very setup and revision. Enrolment isn't asked for
    // here, because activating a tested revision is how a setup leaves existing printing.
    const canActivate = setup.templatesEnabled && approvalCovers(approval, setup, template);
    return (
      <Stack key={template.id} gap="md" role="group" aria-label={name}>
        <Divider />
        <Stack gap="none">
          <Text variant="strong">{name}</Text>
          <Text
            tone={isSelected && isInUse ? 'success' : 'muted'}
          >{`${isOriginal ? 'Protected original · ' : ''}${statusOf(isOriginal, isSelected, isInUse)}`}</Text>
        </Stack>
        <Row wrap>
          <SmallButton
            variant="ghost"
            {...action(isOriginal ? 'View original' : isManager ? 'Edit / preview' : 'View', () =>
              workspace.open(setup, template),
            )}
          />
          {isManager && (
            <>
              <SmallButton
                variant="ghost"
                {...action('Create from copy', () => workspace.open(setup, template, true))}
              />
              <SmallButton
                variant="ghost"
                icon="printer"
                {...action('Print exact revision test', () => flow.test(setup, template))}
              />
              <SmallButton
                {...action(
                  isOriginal ? 'Activate approved original' : 'Activate approved revision',
                  () => flow.activate(setup, template),
                  canActivate,
                )}
              />
              {!isOriginal && (
                <SmallButton variant="danger" {...action('Delete', () => flow.remove(setup, template), !isSelected)} />
              )}
            </>
          )}
        </Row>
      </Stack>
    );
  }

  // Restoring on the device is offered whatever the setup's status. Restoring the protected
  // original needs a setup with both flags on and another revision active: with active and base
  // both "r" there is nothing to go back to, so the button is disabled.
  return (
    <SectionCard
      title={`Station ${setup.stationId} · ${setup.kind === 'LABEL' ? 'Labels' : 'Receipts'}`}
      subtitle={
        isInUse ? 'Verified setup enrolled' : 'Existing printing · test and activate a revision to use templates'
      }
    >
      {isManager && (
        <Row>
          <SmallButton icon="plus" {...action('Create new template', () => workspace.createNew(setup))} />
        </Row>
      )}
      {setup.templates.map(templateRow)}
      {isManager && (
        <>
          <Divider />
          <Row wrap>
            <SmallButton
              variant="ghost"
              {...action('Restore original on this device', () => flow.restoreOnDevice(setup))}
            />
            <SmallButton
              variant="ghost"
              {...action(
                'Restore protected original',
                () => flow.restore(setup),
                isEnrolled && setup.activeRevisionId !== setup.baseRevisionId,
              )}
            />
          </Row>
        </>
      )}
    </SectionCard>
  );
}
