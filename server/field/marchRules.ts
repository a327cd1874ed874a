import { MarchKind } from '../../src/fieldmap/rules';
import type { GameServer } from '../core/GameServer';
import { type March } from './March';

// What happens to marches when a status ends. `marchSteps` calls these functions.

type Rule = (server: GameServer, march: March, now: number) => void;

/** Functions for what happens to a march. Each map has its own; escorts and the beast have their own on every map. */
interface Rules {
  /** The march has reached its target. */
  arrive: Rule;
  /** The march has returned to its home cell. */
  comeHome: Rule;
  /** The march has finished its stay at the target, for example because its load is full. */
  finish: Rule;
  /** Called after a fight between two marches. Only the winner's `beaten` is called, if his rules contain one. */
  beaten?: (server: GameServer, loser: March, winner: March) => void;
  /** Called when an enemy march reaches this one. Without this function, the two marches fight as usual. */
  caught?: (server: GameServer, attacker: March, march: March, now: number) => void;
}

const rules = new Map<number, Rules>();

/** Sets the rules for a map or, for escorts and the beast, for a `MarchKind`. */
export const setMarchRules = (kind: number, marchRules: Rules): void => void rules.set(kind, marchRules);

export function rulesOf({ cart, beast, map }: March): Rules {
  if (cart) return rules.get(MarchKind.ESCORT)!;
  return rules.get(beast ? MarchKind.BOSS : map)!;
}
