import { ManageBasis } from '../../core/ManageBasis';
import { CharData } from '../CharData';

/** After this import, `CharData` returns the members of the player that a test has set in `ManageBasis`. */
for (const key of Object.getOwnPropertyNames(CharData)) {
  const own = Object.getOwnPropertyDescriptor(CharData, key)!;
  if (!own.configurable) continue;
  const standIn = () => {
    const player = ManageBasis.CharData as unknown as Record<string, unknown> | undefined;
    return player && player !== (CharData as unknown) && key in player ? player : null;
  };
  Object.defineProperty(CharData, key, {
    configurable: true,
    get: () => (standIn() ?? (own.get ? { [key]: own.get.call(CharData) } : { [key]: own.value }))[key],
    set(value: unknown) {
      const player = standIn();
      if (player) player[key] = value;
      else if (own.set) own.set.call(CharData, value);
      else own.value = value;
    },
  });
}
