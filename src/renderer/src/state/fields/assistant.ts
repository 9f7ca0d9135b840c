/** Settings of the assistant. */

type AssistantFields = {
  /** Pictures of the video may be sent to it. */
  assistantSees: boolean;
};

export const ASSISTANT_FIELDS: AssistantFields = { assistantSees: true };
