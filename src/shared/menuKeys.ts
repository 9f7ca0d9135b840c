/**
 * The commands that the application's menu offers, with their keys: the host shows them in the menu, and the window
 * listens for them.
 */
export const MENU_KEYS = {
  newProject: 'mod+KeyN',
  projects: 'mod+KeyO',
  import: 'mod+KeyI',
  save: 'mod+KeyS',
  export: 'mod+KeyE',
  undo: 'mod+KeyZ',
  redo: 'shift+mod+KeyZ',
  shortcuts: null,
} as const;
