/**
 * Replaces addresses of the media scheme, which Chromium doesn't know, with addresses of the loopback server. The
 * page's own code still reads the addresses that it wrote.
 */

const SCHEME = 'media://';

const toServer = (text: string) => text.replaceAll(SCHEME, shellStart.media);
const toScheme = (text: string) => text.replaceAll(shellStart.media, SCHEME);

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

/** Adds an accessor for a style to the prototype, where it is used instead of the browser's own. */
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

/**
 * An element that was made from HTML still has its original address, and fails once. It is loaded again with the right
 * one.
 */
function loadAgain(event: Event): void {
  const { target } = event;
  if (!(target instanceof HTMLImageElement || target instanceof HTMLMediaElement)) return;
  const written = Element.prototype.getAttribute.call(target, 'src');
  if (!written?.startsWith(SCHEME)) return;
  event.stopImmediatePropagation();
  target.src = written;
}
