import { BattleType } from '../../core/BattleType';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { Callback } from '../../engine/Callback';
import type { UiOf, UiComponent } from '../../engine/ui/UiComponent';
import { teamName } from '../../ui/widgets/teamName';
import type { Defence } from '../../worldmap/offices/teams';
import { GodOfWarMatchEndCom } from '../godOfWar/GodOfWarMatchEndCom';

const NARROW_SCALE = 0.7;

/** A row of a challenge for a city office: a team of the player opposite the one that it fights. */
export class OfficeRow {
  private readonly own: GodOfWarMatchEndCom;
  private readonly enemy: GodOfWarMatchEndCom;
  private isNarrow = false;

  /** Rows count from 1. `ownTeams` returns the player's teams in all rows, between which he can drag one. */
  constructor(
    private readonly pair: UiOf<'Arena/office_pair'>,
    row: number,
    ownTeams: () => OfficeRow[],
  ) {
    const { COMBAT_TYPE_OFFICER: type } = BattleType;
    this.own = new GodOfWarMatchEndCom(pair.getChild('com_self'), row, type, () => ownTeams().map(({ own }) => own));
    this.enemy = new GodOfWarMatchEndCom(pair.getChild('com_enemy'), row, type);
  }

  set visible(isVisible: boolean) {
    this.pair.visible = isVisible;
  }

  /** Makes the row smaller if there are many rows. The teams are shown afterwards, because they adapt to their size. */
  setNarrow(isNarrow: boolean): void {
    this.isNarrow = isNarrow;
    const scale = isNarrow ? NARROW_SCALE : 1;
    for (const child of (this.pair as UiComponent).children) child.setScale(scale, scale);
  }

  /** `health`: what earlier challenges have left to the heroes of the office's holder. */
  setEnemyHp(health: Parameters<GodOfWarMatchEndCom['setEnemyHp']>[0]): void {
    this.enemy.setEnemyHp(health);
  }

  /** Shows the player's team (counted from 1) with its heroes. */
  showOwn(team: number, heroes: readonly number[]): void {
    this.pair.getChild('title1').text = teamName(team - 1);
    this.own.setData(MAX_TEAM_HEROES, heroes);
    this.own.clearState();
  }

  /** Shows a team of the office's holder. Null for one that he hides: its power counts as 0. */
  showEnemy(index: number, team: Defence | null): void {
    const { pair, own, enemy } = this;
    pair.getChild('title2').text = teamName(index);
    enemy.setHide(!team);
    if (team) {
      enemy.setData(MAX_TEAM_HEROES, team.heroes);
      enemy.setPowerText(team.power);
    }
    own.setEnemyPower(team?.power ?? 0);
    enemy.clearState();
  }

  moveIn(): void {
    this.pair.getTransition(this.isNarrow ? 'ani_in2' : 'ani_in1').play();
  }

  /** Lets the two teams run into each other, then marks winner and loser. */
  playFight(isWon: boolean): void {
    const { pair, own, enemy } = this;
    const clash = pair.getChild('ani_fight');
    const attack = pair.getTransition(this.isNarrow ? 'ani_fight2' : 'ani_fight1');
    attack.setHook('ani', Callback.of(clash, clash.playOnce));
    const showWinner = () => {
      own.setBattleResult(isWon);
      enemy.setBattleResult(!isWon);
    };
    attack.play(Callback.of(null, showWinner));
  }

  stop(): void {
    for (const name of ['ani_in1', 'ani_in2', 'ani_fight1', 'ani_fight2'] as const)
      this.pair.getTransition(name).stop();
  }
}
