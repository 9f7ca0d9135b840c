/** How a tool tells a model what it does and which arguments it takes: a JSON Schema. */

import { clamp } from '../numbers.ts';

type Described = { description?: string };

export type Schema = Described &
  (
    | { type: 'number'; minimum?: number; maximum?: number }
    | { type: 'boolean' }
    | { type: 'string' | ['string', 'null']; enum?: readonly (string | null)[] }
    | { type: ['number', 'null'] }
    | { type: 'array'; items: Schema }
    | ObjectSchema
    | { anyOf: readonly Schema[] }
  );

export type ObjectSchema = {
  type: 'object';
  properties: Readonly<Record<string, Schema>>;
  required?: readonly string[];
};

/** What a model is told about a tool. */
export type ToolDef = { name: string; description: string; inputSchema: ObjectSchema };

export type ToolRow = {
  /** What the tool did, in a few Arabic words for the user. */
  ar: string;
  /** English. The model sees nothing else of what the tool does. */
  description: string;
  properties?: ObjectSchema['properties'];
  required?: ObjectSchema['required'];
  /** The required arguments only say where: without another one, the tool would change nothing. */
  needsMore?: true;
  /** It waits for speech, analysis, files or links, so it may take an hour. */
  isSlow?: true;
  /** Its answer tells at which times things are on the timeline. */
  tellsTimes?: true;
  /** It changes nothing on the timeline: a time at which something else is by now does no harm. */
  onlyShows?: true;
  /** It opens the address in `url`, which has to come from the person. */
  opensLink?: true;
};

/** By the tools' names, in lower snake case. */
export type ToolRows = Readonly<Record<string, ToolRow>>;

export const NUM = { type: 'number' } as const;
export const STR = { type: 'string' } as const;
export const BOOL = { type: 'boolean' } as const;

export function num(description: string): Schema {
  return { type: 'number', description };
}

/** A number between two limits, which its description begins with. */
export function numWithin(minimum: number, maximum: number, more = ''): Schema {
  return { type: 'number', minimum, maximum, description: `${minimum}..${maximum}${more}` };
}

export function str(description: string): Schema {
  return { type: 'string', description };
}

export function strList(description: string): Schema {
  return { type: 'array', items: STR, description };
}

export function choice(values: readonly string[], description?: string): Schema {
  return { type: 'string', enum: values, ...(description !== undefined && { description }) };
}

/** Whether a text has to be a colour: its description then begins so. */
export function isColour({ description }: Schema): boolean {
  return !!description?.startsWith('#rrggbb');
}

/** A number, or the limit beyond which it lies. */
export function withinLimits(schema: Schema, value: number): number {
  if (!('minimum' in schema)) return value;
  return clamp(value, schema.minimum ?? -Infinity, schema.maximum ?? Infinity);
}

/** For the calls that move pictures. */
export const TITLES_STAY =
  'Titles, sounds and what else lies with a picture keep their time: move them along by their own calls.';

/** Arguments that several tools take. */
export const CLIP_ARG = str('clip id');
export const TARGET_ARG = str('a clip id, or "video"');
export const COLOR_ARG = str('#rrggbb');
export const SHARE_ARG = numWithin(0, 1);
export const VOLUME_ARG = numWithin(0, 4, ', 1 = as recorded');
export const VIDEO_ARG = str('video clip');
export const TIME_ARGS = {
  time: num('timeline seconds where it starts (default: the playhead)'),
  duration: num('seconds (default: its own length)'),
};
export const PLACE_ARGS = {
  x: num('pixels from the frame centre'),
  y: num('pixels from the frame centre, down is positive'),
  scale: numWithin(0.01, 20, ', 1 = its own size'),
};
