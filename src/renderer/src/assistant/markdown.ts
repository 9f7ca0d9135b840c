/** Models are asked for plain text, and write Markdown all the same. */

/** Each sign with what is shown in its place. What stands inside words is no sign. */
const SIGNS: readonly [sign: RegExp, shown: string][] = [
  [/^ *(```|~~~).*\n?/gm, ''],
  [/^ *(([-*_] *){3,}|[|:\- ]*-{3}[|:\- ]*)(\n|$)/gm, ''],
  [/^ *#{1,6} +/gm, ''],
  [/^ *> ?/gm, ''],
  [/^( *)[-*+] +/gm, '$1• '],
  [/!?\[([^\]\n]+)\]\([^)\n]*\)/g, '$1'],
  [/`([^`\n]+)`/g, '$1'],
  [/(\*\*|__)(?=\S)(.+?\S?)\1/g, '$2'],
  [/(?<![\p{L}\p{N}*_])([*_])(?=\S)([^*_\n]+)(?<=\S)\1(?![\p{L}\p{N}*_])/gu, '$2'],
];

export function withoutMarkdown(text: string): string {
  return SIGNS.reduce((shown, [sign, instead]) => shown.replace(sign, instead), text);
}
