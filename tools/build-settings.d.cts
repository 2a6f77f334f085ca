export function settingNames(): string[];
export function buildSettingsFrom(env: Record<string, string | undefined>): Record<string, string>;
