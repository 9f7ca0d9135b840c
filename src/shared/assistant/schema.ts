/** How a tool tells a model what it does and which arguments it takes: a JSON Schema. */

type Described = { description?: string };

export type Schema = Described &
  (
    | { type: 'number' | 'boolean' }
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

export type ToolDef = {
  /** Lower snake case. */
  name: string;
  /** English. The model sees nothing else of what the tool does. */
  description: string;
  inputSchema: ObjectSchema;
};

export const NUM = { type: 'number' } as const;
export const STR = { type: 'string' } as const;
export const SWITCH = { type: 'boolean' } as const;

export function num(description: string): Schema {
  return { type: 'number', description };
}

export function str(description: string): Schema {
  return { type: 'string', description };
}

export function ids(description: string): Schema {
  return { type: 'array', items: STR, description };
}

export function choice(values: readonly string[], description?: string): Schema {
  return { type: 'string', enum: values, ...(description !== undefined && { description }) };
}

/** What several tools take. */
export const CLIP = str('clip id');
export const TARGET = str('a clip id, or "video"');
export const COLOR = str('#rrggbb');
export const SHARE = num('0..1');

/** A tool's row of the table. */
export function tool(
  name: string,
  description: string,
  properties: ObjectSchema['properties'] = {},
  required?: readonly string[],
): ToolDef {
  return { name, description, inputSchema: { type: 'object', properties, ...(required && { required }) } };
}
