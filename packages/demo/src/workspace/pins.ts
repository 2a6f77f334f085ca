// Shown on screen to whoever tries the demo. They unlock nothing else.
export const LOCAL_DEMO_PIN = '870249';
export const LOCAL_DEMO_STAFF_PIN = '918073';

/** User 1 is the owner and user 2 the cashier. Nothing is converted or trimmed. */
export function isLocalDemoPin(userId: unknown, pin: unknown): boolean {
  return (userId === 1 && pin === LOCAL_DEMO_PIN) || (userId === 2 && pin === LOCAL_DEMO_STAFF_PIN);
}
