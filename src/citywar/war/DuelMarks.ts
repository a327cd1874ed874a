import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { LINES } from './CityWarData';
import type { CityWarDisUnit } from './CityWarDisUnit';
import { DuelState } from './CityWarGroupData';
import { Party } from './lineRules';

/** Pixels between a battle line and the middles of both parts of a mark: the light lies lower, the sparks fly higher. */
const LIGHT_BELOW_LINE = 10;
const SPARKS_ABOVE_LINE = 14;

/** What marks a duel. */
interface Mark {
  /** Light on the ground, below the groups. */
  light: UiObject;
  /** Sparks and dust, in front of the groups. */
  sparks: UiObject;
}

/**
 * Marks the duels on the battlefield, so that the player sees them first. Each battle line has at most one duel: where both
 * sides meet.
 */
export class DuelMarks {
  private readonly marks = new Map<number, Mark>();

  constructor(
    private readonly ground: UiComponent,
    private readonly front: UiComponent,
  ) {}

  /** Places a mark between each two fighting groups, and removes those of duels that are over. */
  update(units: Iterable<CityWarDisUnit>): void {
    const fighting = [...units].filter(({ data }) => data?.state === DuelState.FIGHTS);
    for (const line of LINES) {
      const fighterOf = (side: Party) => fighting.find(({ data }) => data!.atLine === line && data!.party === side);
      const [attacker, defender] = [fighterOf(Party.ATTACK), fighterOf(Party.DEFENCE)];
      if (attacker && defender) this.place(line, (attacker.x + defender.x) / 2, attacker.y);
      else this.remove(line);
    }
  }

  private place(line: number, x: number, y: number): void {
    const mark = this.marks.get(line) ?? this.createMark();
    this.marks.set(line, mark);
    mark.light.setXY(x, y + LIGHT_BELOW_LINE);
    mark.sparks.setXY(x, y - SPARKS_ABOVE_LINE);
  }

  private createMark(): Mark {
    const light = this.ground.addChild(UiPackage.create('CityWar', 'duel_light')!);
    const sparks = this.front.addChild(UiPackage.create('CityWar', 'sparks')!);
    for (const part of [light, sparks]) {
      part.setPivot(0.5, 0.5, true);
      // The groups behind the sparks can be tapped.
      part.touchable = false;
    }
    return { light, sparks };
  }

  private remove(line: number): void {
    const mark = this.marks.get(line);
    mark?.light.dispose();
    mark?.sparks.dispose();
    this.marks.delete(line);
  }

  clear(): void {
    for (const line of LINES) this.remove(line);
  }
}
