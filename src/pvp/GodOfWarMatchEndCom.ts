import { ComFunConfig } from '../core/ComFunConfig';
import { BattleType } from '../core/BattleType';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { HeroData } from '../hero/heroes/HeroData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { teamName } from '../ui/widgets/teamName';

type Team = UiOf<'Arena/war_team'>;

export interface EnemyHero {
  heroId: number;
  lv: number;
  star: number;
  heroQuality?: number;
  /** Key under which `setEnemyHp` receives the health of this hero. */
  key?: number;
}

const NONE = 0;
const WON = 1;
const LOST = 2;
const LEVEL_FONT_SIZE = 20;

/** One team in a match window. The player can edit his own teams, and drag one onto another to swap them. */
export class GodOfWarMatchEndCom {
  /** Position of the team without `com.shift`, which is the displacement caused by the window's size. */
  private readonly startPosition: { x: number; y: number };
  private heroes: (number | EnemyHero)[] = [];
  private power = 0;
  private health: ReadonlyMap<number, number> = new Map();

  constructor(
    readonly com: Team,
    readonly index: number,
    readonly isOwn: boolean,
    battleType = BattleType.COMBAT_TYPE_GODOFWAR,
    private readonly ownTeams: () => readonly GodOfWarMatchEndCom[] = () => [],
  ) {
    this.startPosition = { x: com.x - com.shift.x, y: com.y - com.shift.y };
    const isContest = battleType === BattleType.COMBAT_TYPE_GODOFWAR;
    com.getChild('title').text = isContest ? teamName(index % 3) : '';
    com.getChild('lst_hero').setRenderer(this, this.drawHero);
    com.getChild('btn_item1').visible = isOwn && isContest;
    if (!isOwn) return;
    com.draggable = true;
    com.on('dragend', this, this.onDragEnd);
    com.getChild('btn_item1').onClick(this, this.chooseHeroes);
  }

  /** Resets the team to its state before a fight. */
  onDisplay(): void {
    this.clearState();
    this.revertSelectedIdx();
  }

  /** Sets the heroes: uids for the player's own team, hero data for an enemy team. */
  setData(places: number, heroes: readonly (number | EnemyHero)[]): void {
    this.heroes = [...heroes];
    this.com.getChild('lst_hero').numItems = places;
    if (!this.isOwn) return;
    this.setPowerText(HeroData.getTeamPower(heroes.map((uid) => HeroData.getHeroByUid(uid as number))));
  }

  setPowerText(power: number): void {
    this.power = power;
    this.com.getChild('text_power').text = ComFunConfig.frameValue2(power);
  }

  /** Colours the own team's power: green if it is at least the enemy's, red otherwise. */
  setEnemyPower(power: number): void {
    this.com.getChild('text_power').color =
      this.power >= power ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  /**
   * Sets the health of the enemy heroes by their `key`; heroes with 0 are shown as fallen. Call it before `setData`.
   */
  setEnemyHp(health: ReadonlyMap<number, number>): void {
    this.health = health;
  }

  get shownPower(): number {
    return this.power;
  }

  setHide(isHidden: boolean): void {
    this.com.visible = !isHidden;
  }

  clearState(): void {
    this.com.setPage('c_state', NONE);
  }

  setBattleResult(isWon: boolean): void {
    this.com.setPage('c_state', isWon ? WON : LOST);
  }

  /** Moves the team back to its place after a drag. */
  revertSelectedIdx(): void {
    const { startPosition: home, com } = this;
    com.setXY(home.x + com.shift.x, home.y + com.shift.y);
  }

  private drawHero(place: number, cell: UiOf<'Arena/fighter'>): void {
    const slot = cell.getChild('slot');
    const heroOrUid = this.heroes[place];
    const own = typeof heroOrUid === 'number' ? HeroData.getHeroByUid(heroOrUid) : undefined;
    const hero = own
      ? { itemID: own.id, itemValue: own.lv, star: own.star, potential: own.potential, heroRank: own.rank }
      : heroOrUid && typeof heroOrUid === 'object' && heroOrUid.heroId
        ? {
            itemID: heroOrUid.heroId,
            itemValue: heroOrUid.lv,
            star: heroOrUid.star,
            potential: heroOrUid.heroQuality ?? 0,
          }
        : null;
    slot.setPage('is_show', hero ? 0 : 1);
    // Keeps the level at the same size on the screen when the team is scaled down.
    slot.getChild('text_num').fontSize = LEVEL_FONT_SIZE / this.com.scaleX;
    if (hero) ComSlot.createEx(slot, { type: ComSlot.HERO, ...hero });
    else ComSlot.clear(slot);
    const key = heroOrUid && typeof heroOrUid === 'object' ? heroOrUid.key : undefined;
    slot.setPage('c_dead', key !== undefined && this.health.get(key) === 0);
  }

  private onDragEnd(): void {
    const { com } = this;
    const middle = com.localToStage(com.width / 2, com.height / 2);
    const target = this.ownTeams().find(({ com: other, index }) => {
      const { x, y } = other.stageToLocal(middle.x, middle.y);
      return index !== this.index && x > 0 && y > 0 && x < other.width && y < other.height;
    });
    this.revertSelectedIdx();
    if (target) GameEventManager.event(GameEventType.GODOFWAR_CHANGE_GROUP, [this.index, target.index]);
  }

  private chooseHeroes(): void {
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
      aryHero: heroCandidates(),
      nGroupUID: this.index,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: Callback.of(null, (uids: number[]) =>
        GameEventManager.event(GameEventType.GODOFWAR_SAVE_HERO, [uids, this.index]),
      ),
    });
  }
}
