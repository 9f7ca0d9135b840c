/**
 * Addresses of the media scheme, which a plain browser doesn't know, lead to the loopback server. The page's own code
 * goes on seeing the addresses that it wrote.
 */

import { MEDIA_PATH, ORIGIN } from '../wire.ts';

const SCHEME = 'media://';

const toServer = (text: string) => text.replaceAll(SCHEME, MEDIA_PATH);
const toScheme = (text: string) => text.replaceAll(ORIGIN + MEDIA_PATH, SCHEME).replaceAll(MEDIA_PATH, SCHEME);

export function mapMedia(): void {
  mapFetch();
  for (const { prototype } of [HTMLImageElement, HTMLMediaElement, HTMLSourceElement]) mapSource(prototype);
  mapStyle('background', 'background');
  mapStyle('backgroundImage', 'background-image');
  mapStyle('maskImage', 'mask-image');
  addEventListener('error', loadAgain, true);
}

function mapFetch(): void {
  const fetchPlain = globalThis.fetch;
  globalThis.fetch = (input, init) => {
    if (!(input instanceof Request)) return fetchPlain(toServer(String(input)), init);
    return fetchPlain(input.url.startsWith(SCHEME) ? new Request(toServer(input.url), input) : input, init);
  };
}

function mapSource(prototype: HTMLImageElement | HTMLMediaElement | HTMLSourceElement): void {
  for (const name of ['src', 'currentSrc']) {
    const plain = Object.getOwnPropertyDescriptor(prototype, name);
    if (!plain) continue;
    Object.defineProperty(prototype, name, {
      ...plain,
      get() {
        return toScheme(plain.get?.call(this));
      },
      set(value) {
        plain.set?.call(this, toServer(String(value)));
      },
    });
  }
  const { getAttribute, setAttribute } = Element.prototype;
  prototype.getAttribute = function (name) {
    const value = getAttribute.call(this, name);
    return value && toScheme(value);
  };
  prototype.setAttribute = function (name, value) {
    setAttribute.call(this, name, toServer(String(value)));
  };
}

/** Styles have no properties of their own to replace, but one on their prototype goes before those that the browser makes up. */
function mapStyle(name: string, property: string): void {
  Object.defineProperty(CSSStyleDeclaration.prototype, name, {
    configurable: true,
    enumerable: true,
    get() {
      return toScheme(this.getPropertyValue(property));
    },
    set(value) {
      this.setProperty(property, toServer(String(value ?? '')));
    },
  });
}

/** An element that was made from markup got its address unmapped, and fails once. */
function loadAgain(event: Event): void {
  const { target } = event;
  if (!(target instanceof HTMLImageElement || target instanceof HTMLMediaElement)) return;
  const written = Element.prototype.getAttribute.call(target, 'src');
  if (!written?.startsWith(SCHEME)) return;
  event.stopImmediatePropagation();
  target.src = written;
}
