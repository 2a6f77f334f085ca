/*
 * What each step gets: the gate to act on, its state to draw, and the connection.
 */
import type { GateState } from '../gate/gate-state';
import type { WorkdayGate } from '../gate/workday-gate';

export interface StepProps {
  readonly gate: WorkdayGate;
  readonly state: GateState;
  readonly online: boolean;
}
