import { snapshotObject, afterSuccess } from './atOnce';

// Proxies for large objects, such as the slices of the world. Code uses a proxy like the object behind it. When the
// code changes that object, or any object in it, the proxy notices: one made by `tracked` first keeps a copy, so that
// the change can be saved or rolled back, and one made by `readOnly` throws an error.
//
// The saved state itself must never contain proxies. So a proxy that code stores in it is replaced by its object.

/** The original object behind each proxy. */
const originals = new WeakMap<object, object>();

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Returns the proxy of an object. The same object always gets the same proxy. */
export type Wrap = <T extends object>(whole: T) => T;

/**
 * Creates a function that wraps objects in proxies with this `handler`, which is called when code changes an object.
 * Everything that is read from a proxy is wrapped too.
 */
function proxied(handler: ProxyHandler<object>): Wrap {
  const proxies = new WeakMap<object, object>();
  const proxyHandler = { ...handler, get: (target: object, key: PropertyKey) => wrap(target[key as never]) };
  const wrap = <T>(value: T): T => {
    if (!isObject(value)) return value;
    const knownProxy = proxies.get(value);
    if (knownProxy) return knownProxy as T;
    // `value` may itself be a proxy, of this wrapper or another one. Then the object behind it is wrapped.
    const original: object = originals.get(value) ?? value;
    // Lists from tables are frozen. They cannot change, so they need no proxy.
    if (Object.isFrozen(original)) return original as T;
    const proxy = proxies.get(original) ?? new Proxy<object>(original, proxyHandler);
    proxies.set(original, proxy);
    originals.set(proxy, original);
    return proxy as T;
  };
  return wrap;
}

/**
 * Tracks changes of objects that may be large. Each object and list in them is copied only when it is about to change
 * for the first time. `markForSaving` is called when something has changed.
 */
export const tracked = (markForSaving: () => void): Wrap =>
  proxied({
    set(target, key, value) {
      snapshotObject(target, markForSaving);
      target[key as never] = (originals.get(value) ?? value) as never;
      // A list made by `filter` contains proxies, and the code that made the list may still use them. Therefore the
      // proxies are replaced by the original objects only after the change.
      const mayContainProxies = isObject(value) && !originals.has(value);
      if (mayContainProxies) afterSuccess(() => replaceProxies(value));
      return true;
    },
    deleteProperty(target, key) {
      snapshotObject(target, markForSaving);
      return Reflect.deleteProperty(target, key);
    },
    defineProperty(target, key, property) {
      snapshotObject(target, markForSaving);
      return Reflect.defineProperty(target, key, property);
    },
  });

/** Wraps an object so that every attempt to change it throws an error. */
export function readOnly(name: string): Wrap {
  const fail = () => {
    throw new Error(`"${name}" was requested with look, so this change would not be saved. Request it with slice`);
  };
  return proxied({ set: fail, deleteProperty: fail, defineProperty: fail });
}

/** Replaces all proxies in an object or list by the objects behind them. */
function replaceProxies(whole: object): void {
  for (const [key, value] of Object.entries(whole))
    if (originals.has(value)) whole[key as never] = originals.get(value) as never;
    else if (isObject(value)) replaceProxies(value);
}
