/** How the saving of the open project goes. */

type SavingFields = {
  /** The host has been at it for long. */
  saveSlow: boolean;
};

export const SAVING_FIELDS: SavingFields = { saveSlow: false };
