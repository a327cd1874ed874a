/** What browsers have learnt since iOS 15.0, by its owner. Browser tests play without any of it. */
const SINCE: Record<string, string> = {
  Array: 'fromAsync',
  'Array.prototype': 'at findLast findLastIndex toReversed toSorted toSpliced with',
  'Uint8Array.prototype': 'at findLast findLastIndex toReversed toSorted with setFromBase64 setFromHex toBase64 toHex',
  Uint8Array: 'fromBase64 fromHex',
  'ArrayBuffer.prototype': 'resize transfer transferToFixedLength',
  'DataView.prototype': 'getFloat16 setFloat16',
  'String.prototype': 'at isWellFormed toWellFormed',
  Object: 'groupBy hasOwn',
  Map: 'groupBy',
  'Map.prototype': 'getOrInsert getOrInsertComputed',
  'WeakMap.prototype': 'getOrInsert getOrInsertComputed',
  'Set.prototype': 'difference intersection isDisjointFrom isSubsetOf isSupersetOf symmetricDifference union',
  Iterator: 'concat from zip zipKeyed',
  'Iterator.prototype': 'drop every filter find flatMap forEach map reduce some take toArray',
  Promise: 'try withResolvers',
  Error: 'captureStackTrace isError',
  Math: 'f16round sumPrecise',
  JSON: 'isRawJSON rawJSON',
  RegExp: 'escape',
  Symbol: 'asyncDispose dispose',
  Intl: 'DurationFormat supportedValuesOf',
  AbortSignal: 'any timeout',
  'AbortSignal.prototype': 'reason throwIfAborted',
  URL: 'canParse parse',
  'URLSearchParams.prototype': 'size',
  Response: 'json',
  'Response.prototype': 'bytes',
  'Request.prototype': 'bytes',
  'Blob.prototype': 'bytes',
  'Headers.prototype': 'getSetCookie',
  crypto: 'randomUUID',
  navigator:
    'connection deviceMemory getBattery gpu hardwareConcurrency locks permissions scheduling setAppBadge storage userActivation userAgentData vibrate wakeLock',
  screen: 'orientation',
  document: 'adoptedStyleSheets caretPositionFromPoint exitFullscreen fullscreenElement startViewTransition',
  'Element.prototype': 'checkVisibility computedStyleMap getHTML requestFullscreen setHTMLUnsafe',
  'HTMLElement.prototype': 'attachInternals hidePopover inert showPopover togglePopover',
  'HTMLFormElement.prototype': 'requestSubmit',
  'HTMLInputElement.prototype': 'showPicker',
  'HTMLCanvasElement.prototype': 'transferControlToOffscreen',
  'HTMLVideoElement.prototype': 'cancelVideoFrameCallback requestVideoFrameCallback',
  'CanvasRenderingContext2D.prototype':
    'createConicGradient filter fontKerning isContextLost letterSpacing reset roundRect textRendering wordSpacing',
  'Path2D.prototype': 'roundRect',
  'ResizeObserverEntry.prototype': 'borderBoxSize contentBoxSize devicePixelContentBoxSize',
  'AudioContext.prototype': 'outputLatency setSinkId',
  window:
    'AsyncDisposableStack Atomics BroadcastChannel CompressionStream DecompressionStream DisposableStack Float16Array HTMLDialogElement Highlight ImageDecoder Iterator Notification OffscreenCanvas SharedArrayBuffer SharedWorker Temporal URLPattern VideoDecoder VideoFrame WebTransport cancelIdleCallback cookieStore navigation reportError requestIdleCallback scheduler structuredClone trustedTypes',
};

const NOT_REFUSED = new Set(
  [
    // src/engine/platform/olderPhones.ts adds them.
    'at findLast findLastIndex hasOwn structuredClone',
    // PixiJS looks first whether they are there.
    'cancelVideoFrameCallback captureStackTrace gpu OffscreenCanvas requestVideoFrameCallback',
    // Other objects have functions of that name: only the browser tests tell them apart.
    'bytes drop every filter find flatMap forEach isContextLost map reason reduce reset resize roundRect some take toArray toHex transfer union with',
  ].flatMap((names) => names.split(' ')),
);

/** In regular expressions and styles; newer syntax of scripts is rewritten by the build. */
const SYNTAX = [/\(\?<[=!]/, /\(\?[ims-]+:/, /\d[dls]v[hw]\b/, /:has\(/, /@(container|layer|scope)\b/];

const all = Object.entries(SINCE).flatMap(([owner, names]) => names.split(' ').map((name) => ({ owner, name })));

function useOf({ owner, name }: { owner: string; name: string }): string {
  if (owner === 'window') return `(?<![.\\w$'"])${name}(?=[.(])`;
  return owner.endsWith('.prototype') ? `\\.${name}\\(` : `\\b${owner}\\.${name}\\b`;
}

const REFUSED = new RegExp(
  [...all.filter(({ name }) => !NOT_REFUSED.has(name)).map(useOf), ...SYNTAX.map(({ source }) => source)].join('|'),
);

/** The first thing in a script or page that phones with iOS 15.0 would stumble over. */
export const tooNewIn = (code: string): string | undefined => REFUSED.exec(code)?.[0];

/** A script that makes a browser as old as these phones. */
export const FORGET = `for (const { owner, name } of ${JSON.stringify(all)}) {
  const holder = owner.split('.').reduce((at, key) => at?.[key], window);
  // What all lists or documents have stands further up.
  for (let at = holder; at; at = Object.getPrototypeOf(at)) delete at[name];
}`;
