import type { BattleNameField } from './BattleNameField';

/** Hides the names of troops that would cover other names. The names of heroes are always readable. */
export function hideCoveringNames(names: readonly BattleNameField[]): void {
  const shown = names.filter((name) => name.isShown);
  const readable = shown.filter((name) => name.isOfHero);
  for (const name of shown) {
    if (name.isOfHero) continue;
    const hasRoom = !readable.some((other) => name.covers(other));
    name.showText(hasRoom);
    if (hasRoom) readable.push(name);
  }
}
