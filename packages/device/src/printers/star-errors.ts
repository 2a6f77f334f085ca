const named = (name: string, message: string) => Object.assign(new Error(message), { name });

export const starNotOpened = (): Error => named('StarIO10InvalidOperationError', 'Not opened.');

export const starCannotSpool = (): Error =>
  named('StarIO10UnsupportedModelError', 'The spooler is off or cannot be reached from this device.');
