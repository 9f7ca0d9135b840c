import { expect, test } from 'vitest';
import { entryName, provider, whyNot } from './providers.ts';

test.each([
  ['no key', 'no key', 'مفيش مفتاح'],
  ['no key was sent', 'no answer', 'ما ردّش'],
  ['403', 'the key was refused', 'المفتاح مرفوض'],
  ['429 slow down', 'out of credit or over the limit', 'الرصيد خلص أو الحد اتعدّى'],
  ['404 {"error":"network"}', 'wrong model name or address', 'اسم الموديل أو العنوان غلط'],
  ['4040 things', 'no answer', 'ما ردّش'],
  ['422 no', 'the request was refused', 'الطلب اترفض'],
  ['529 Overloaded', 'the service is down', 'الخدمة واقعة دلوقتي'],
  ['fetch failed', 'no connection', 'مفيش اتصال'],
  ['connect econnrefused 127.0.0.1', 'no connection', 'مفيش اتصال'],
  ['', 'no answer', 'ما ردّش'],
])('“%s” is told as “%s”', (error, en, ar) => {
  expect(whyNot(error, 'en')).toBe(en);
  expect(whyNot(error, 'ar')).toBe(ar);
});

test('an entry has its provider’s name, in Arabic where there is one', () => {
  const local = { provider: 'ollama', model: 'qwen3' };
  expect(entryName(local, 'en')).toBe('Ollama · qwen3');
  expect(entryName(local, 'ar')).toBe('Ollama (على جهازك) · qwen3');
  expect(entryName({ provider: 'groq', model: 'x' }, 'ar')).toBe('Groq · x');
  expect(provider('constructor').id).toBe('custom');
});
