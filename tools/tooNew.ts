/**
 * Functions that browsers have got since iOS 15.0, by the object that has them. The browser tests delete all of these
 * functions first, so that a test fails if the game needs one of them.
 */
const NEWER_FUNCTIONS: Record<string, string> = {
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

const NOT_SEARCHED = new Set(
  [
    // The game may use these functions: src/engine/platform/olderPhones.ts adds them where they are missing.
    'at findLast findLastIndex hasOwn structuredClone',
    // PixiJS checks whether these functions exist before it uses them, so they may be missing.
    'cancelVideoFrameCallback captureStackTrace gpu OffscreenCanvas requestVideoFrameCallback',
    // Other objects have functions with the same names. A search cannot tell them apart, but the browser tests fail
    // where they are missing.
    'bytes drop every filter find flatMap forEach isContextLost map reason reduce reset resize roundRect some take toArray toHex transfer union with',
  ].flatMap((names) => names.split(' ')),
);

/** New syntax of regular expressions and styles. The build rewrites only new syntax of scripts. */
const NEWER_SYNTAX = [/\(\?<[=!]/, /\(\?[ims-]+:/, /\d[dls]v[hw]\b/, /:has\(/, /@(container|layer|scope)\b/];

const newerFunctions = Object.entries(NEWER_FUNCTIONS).flatMap(([owner, names]) =>
  names.split(' ').map((name) => ({ owner, name })),
);

function patternOf({ owner, name }: { owner: string; name: string }): string {
  if (owner === 'window') return `(?<![.\\w$'"])${name}(?=[.(])`;
  return owner.endsWith('.prototype') ? `\\.${name}\\(` : `\\b${owner}\\.${name}\\b`;
}

const TOO_NEW = new RegExp(
  [
    ...newerFunctions.filter(({ name }) => !NOT_SEARCHED.has(name)).map(patternOf),
    ...NEWER_SYNTAX.map(({ source }) => source),
  ].join('|'),
);

/** The first function or syntax in a script or page that phones with iOS 15.0 do not support. */
export const tooNewIn = (code: string): string | undefined => TOO_NEW.exec(code)?.[0];

/**
 * A script that deletes the functions in `NEWER_FUNCTIONS`, so that a new browser supports no more of them than iOS
 * 15.0.
 */
export const REMOVE_NEWER_FUNCTIONS = `for (const { owner, name } of ${JSON.stringify(newerFunctions)}) {
  const holder = owner.split('.').reduce((at, key) => at?.[key], window);
  // Inherited functions belong to an object further up the prototype chain.
  for (let at = holder; at; at = Object.getPrototypeOf(at)) delete at[name];
}`;
