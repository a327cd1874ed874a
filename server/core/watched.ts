import { keepSingle, afterSuccess } from './atOnce';

/** What stands behind each proxy. */
const plain = new WeakMap<object, object>();

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

export type HandOut = <T extends object>(whole: T) => T;

/** Objects and lists behind proxies, down to the last one; the same is always handed out as the same. */
function behind(handler: ProxyHandler<object>): HandOut {
  const proxies = new WeakMap<object, object>();
  const own = { ...handler, get: (of: object, key: PropertyKey) => handOut(of[key as never]) };
  const handOut = <T>(value: T): T => {
    if (!isObject(value)) return value;
    const known = proxies.get(value);
    if (known) return known as T;
    const itself = plain.get(value) ?? value;
    // As the lists of tables are.
    if (Object.isFrozen(itself)) return itself as T;
    const proxy = proxies.get(itself) ?? new Proxy<object>(itself, own);
    proxies.set(itself, proxy);
    plain.set(proxy, itself);
    return proxy as T;
  };
  return handOut;
}

/**
 * For what may be large: each of its objects and lists is kept just before a change first touches it, whenever and by whomever that
 * happens. `note` is called when something has become otherwise.
 */
export const watched = (note: () => void): HandOut =>
  behind({
    set(of, key, value) {
      keepSingle(of, note);
      of[key as never] = (plain.get(value) ?? value) as never;
      // A filtered list holds proxies, and whoever made it may go on with them.
      if (isObject(value) && !plain.has(value)) afterSuccess(() => unwrap(value));
      return true;
    },
    deleteProperty(of, key) {
      keepSingle(of, note);
      return Reflect.deleteProperty(of, key);
    },
    defineProperty(of, key, property) {
      keepSingle(of, note);
      return Reflect.defineProperty(of, key, property);
    },
  });

/** Fails when somebody writes into it. */
export function closed(name: string): HandOut {
  const fail = () => {
    throw new Error(
      `somebody changes "${name}" and has only looked at it: that would not be saved. Ask for it with slice`,
    );
  };
  return behind({ set: fail, deleteProperty: fail, defineProperty: fail });
}

function unwrap(whole: object): void {
  for (const [key, value] of Object.entries(whole))
    if (plain.has(value)) whole[key as never] = plain.get(value) as never;
    else if (isObject(value)) unwrap(value);
}
