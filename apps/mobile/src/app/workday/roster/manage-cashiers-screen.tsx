import { useEffect } from 'react';
import { useAdminPinGate, useFlowInstance } from '../../common';
import { createRosterList } from './roster-list';
import { RosterPage } from './roster-page';
import { createStaffEditor, type QuickCreate } from './staff-editor';
import { StaffFormSheet } from './staff-form-sheet';

/** Read once, as the screen opens. With `quickCreate` it takes no room, and shows only the form for a new employee. */
export type ManageCashiersScreenProps =
  | { readonly quickCreate?: false }
  | ({ readonly quickCreate: true } & QuickCreate);

export function ManageCashiersScreen(props: ManageCashiersScreenProps) {
  const { quickCreate = false } = props;
  const { ensureAdminPin, adminPinModal } = useAdminPinGate();
  const list = useFlowInstance(() => createRosterList(() => ensureAdminPin({ forceFresh: quickCreate })));
  const editor = useFlowInstance(() => createStaffEditor(list, props.quickCreate ? props : undefined));
  useEffect(() => editor.start(), [editor]);
  useEffect(() => list.start(), [list]);

  return (
    <>
      {!quickCreate && <RosterPage list={list} editor={editor} />}
      <StaffFormSheet list={list} editor={editor} quickCreate={quickCreate} />
      {adminPinModal}
    </>
  );
}
