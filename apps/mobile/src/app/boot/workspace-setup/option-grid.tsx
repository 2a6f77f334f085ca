import { ChoiceGroup, Icon, Row, Stack, Text, useLayout, type IconName } from '@brivel/ui';
import type { WorkspaceOption, WorkspacePart } from './workspace-options';
import { workspaceSetupTexts } from './workspace-setup-texts';

const ICONS: Readonly<Record<WorkspacePart, IconName>> = { cashier: 'user', station: 'register', drawer: 'drawer' };

/** About as many letters as one line of a card holds when two stand abreast on a phone. */
const SHORT_LINE = 16;
const isShort = ({ label, meta = '' }: WorkspaceOption): boolean => Math.max(label.length, meta.length) <= SHORT_LINE;

export interface OptionGridProps {
  readonly part: WorkspacePart;
  readonly title: string;
  readonly items: readonly WorkspaceOption[];
  readonly selectedId: number | null;
  readonly onSelect: (id: number) => void;
  readonly disabled: boolean;
  /** The selected card's choice is still being completed. */
  readonly busy: boolean;
}

export function OptionGrid({ part, title, items, selectedId, onSelect, disabled, busy }: OptionGridProps) {
  const { isTablet, isWide } = useLayout();
  // On a wide screen the three grids stand side by side, each as one column.
  const twoAbreast = !isWide && items.length > 1 && (isTablet || items.every(isShort));
  const options = items.map(({ id, label, meta }) => ({
    value: id,
    label,
    description: meta,
    busy: busy && id === selectedId,
    'aria-label': workspaceSetupTexts.select(title, label),
    testID: `workspace.select-${part}.${id}`,
  }));
  return (
    <Stack gap="sm">
      <Row>
        <Icon name={ICONS[part]} tone="muted" size={20} />
        <Text variant="subheading">{title}</Text>
      </Row>
      {options.length > 0 ? (
        <ChoiceGroup
          aria-label={title}
          options={options}
          value={selectedId}
          onChange={onSelect}
          columns={twoAbreast ? 2 : 1}
          disabled={disabled}
        />
      ) : (
        <Text tone="muted">{workspaceSetupTexts.noneAvailable(title)}</Text>
      )}
    </Stack>
  );
}
