/** How the saving of the open project goes. */

type SavingFields = {
  /** The running save takes long. */
  saveSlow: boolean;
};

export const SAVING_FIELDS: SavingFields = { saveSlow: false };
