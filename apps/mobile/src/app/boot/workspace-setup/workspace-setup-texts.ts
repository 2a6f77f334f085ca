export const workspaceSetupTexts = {
  welcome: (name: string | null) => `Welcome, ${name || 'Manager'}`,
  titles: { cashier: 'Cashier', station: 'Station', drawer: 'Drawer' },
  noneAvailable: (title: string) => `No ${title.toLowerCase()} available for this store.`,
  select: (title: string, label: string) => `Select ${title.toLowerCase()} ${label}`,
  failed: {
    cashier: 'Could not select that cashier.',
    station: 'Could not select that station.',
    drawer: 'Could not select that drawer.',
    'open-register': 'Could not open this register.',
  },
  assignedDrawerLocked: (name: string) => `Assigned drawer "${name}" is locked. Unlock it or choose another drawer.`,
  drawerLocked: (name: string) => `Drawer "${name}" is locked. Unlock it before opening the register.`,
};
