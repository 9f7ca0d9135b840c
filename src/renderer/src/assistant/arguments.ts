/**
 * Reads the arguments that a model wrote as the tool's schema wants them: "3" becomes a number. What can't be used is
 * reported to the model.
 */

import { isColour, type Schema, type ToolRow, withinLimits } from '#shared/assistant/schema.ts';
import { isRecord, mapValues, parseJson } from '#shared/shape.ts';
import { withoutLamAlefSigns } from '#shared/text/letters.ts';
import { type Args, asColour, entry, fail, has, noneAsNull, project } from './tool.ts';

type Typed = Exclude<Schema, { anyOf: unknown }>;

function typesOf({ type }: Typed): readonly string[] {
  return [type].flat();
}

/** Converts a value that was written as a text into the type that the schema wants. */
function readValue(given: unknown, schema: Schema): unknown {
  if ('anyOf' in schema) return given;
  if (typeof given === 'string' && typesOf(schema).includes('string')) return withoutLamAlefSigns(given);
  const value = typeof given === 'string' ? (parseJson(given) ?? given) : given;
  if (schema.type === 'boolean' && (value === 0 || value === 1)) return value === 1;
  if (schema.type === 'array' && Array.isArray(value)) return value.map((item) => readValue(item, schema.items));
  return schema.type === 'object' && isRecord(value) ? readAll(value, schema.properties) : value;
}

function readAll(given: Args, properties: Readonly<Record<string, Schema>>): Args {
  return mapValues(given, (value, name) =>
    Object.hasOwn(properties, name) ? readValue(value, properties[name]!) : value,
  );
}

/** The id of the file that a model means: many write its name. */
function mediaId(value: unknown): unknown {
  const { assets } = project();
  const named = Object.values(assets).find(({ name }) => name === value || name.replace(/\.\w+$/, '') === value);
  return named && !entry(assets, value) ? named.id : value;
}

const MEDIA_ARGS: Readonly<Record<string, (value: unknown) => unknown>> = {
  media_id: mediaId,
  media_ids: (list) => (Array.isArray(list) ? list.map(mediaId) : list),
};

/** How each type of a schema is called in a message, and which values have it. */
const TYPES: Readonly<Record<string, { called: string; has: (value: unknown) => boolean }>> = {
  number: { called: 'a number', has },
  boolean: { called: 'true or false', has: (value) => typeof value === 'boolean' },
  string: { called: 'a text', has: (value) => typeof value === 'string' },
  array: { called: 'a list', has: Array.isArray },
  object: { called: 'a record', has: isRecord },
  null: { called: 'null', has: (value) => noneAsNull(value) === null },
};

/** What the schema wants in place of a value; null when the value fits. */
function expectedValue(value: unknown, schema: Schema): string | null {
  if ('anyOf' in schema) return schema.anyOf.some((one) => !expectedValue(value, one)) ? null : 'something else';
  const types = typesOf(schema).map((type) => TYPES[type]!);
  if (types.includes(TYPES.null!) && TYPES.null!.has(value)) return null;
  if ('enum' in schema && schema.enum)
    return schema.enum.some((one) => one === value) ? null : `one of ${schema.enum.join(', ')}`;
  if (isColour(schema)) return asColour(value) ? null : 'a colour written as #rrggbb';
  return types.some((type) => type.has(value)) ? null : types.map(({ called }) => called).join(' or ');
}

/** Models that have to name every argument write these for "none". */
function isLeftOut(value: unknown): boolean {
  return value === undefined || value === null || value === '';
}

type ReadCall = {
  args: Args;
  /** Why each of the others isn't used. */
  unused: string[];
  /** The limits that were taken in place of numbers beyond them: a model that asks for 80 often means per cent. */
  limited: Args;
};

/** Reads the arguments of a call. Fails when the tool needs something to change and no usable argument is left. */
export function readArgs({ properties = {}, required = [], needsMore }: ToolRow, given: Args): ReadCall {
  const args: Record<string, unknown> = mapValues(
    readAll(given, properties),
    (value, name) => entry(MEDIA_ARGS, name)?.(value) ?? value,
  );
  const optional = Object.keys(properties).filter((name) => !required.includes(name));
  const unused: string[] = [];
  const limited: Record<string, unknown> = {};
  let used = 0;
  for (const [name, value] of Object.entries(args)) {
    if (required.includes(name)) continue;
    const schema = Object.hasOwn(properties, name) ? properties[name] : undefined;
    const taken = schema && has(value) ? withinLimits(schema, value) : value;
    if (taken !== value) args[name] = limited[name] = taken;
    const problem = schema && expectedValue(value, schema);
    // A text such as "no" would count as true.
    if (problem && 'type' in schema && schema.type === 'boolean') delete args[name];
    if (schema && !problem) used++;
    else if (!isLeftOut(value)) unused.push(problem ? `${name} has to be ${problem}` : `there is no ${name}`);
  }
  if (needsMore && !used) fail(`nothing to change: ${unused.join('; ') || `give one of ${optional.join(', ')}`}`);
  return { args, unused, limited };
}
