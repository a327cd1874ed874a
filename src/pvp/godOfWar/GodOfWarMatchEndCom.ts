import { ComFunConfig } from '../../core/ComFunConfig';
import { BattleType } from '../../core/BattleType';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { HeroData } from '../../hero/heroes/HeroData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { teamName } from '../../ui/widgets/teamName';
import { TEAMS } from './godOfWarRules';
import { ownHeroSlot, TeamPlace } from '../heroSlots';

type Team = UiOf<'Arena/war_team'>;

export interface EnemyHero {
  heroId: number;
  lv: number;
  star: number;
  heroQuality?: number;
  /** Key under which `setEnemyHp` receives the health of this hero. */
  key?: number;
}

/** Pages of the controller `c_state`. */
enum Outcome {
  NONE,
  WON,
  LOST,
}

const LEVEL_FONT_SIZE = 20;

/**
 * One team in a match window, of the player or of his opponent. The window fills it (`setData`), and marks it as winner
 * or loser after its fight (`setBattleResult`). The player can change the heroes of his own teams, and drag one team
 * onto another to swap them. Events tell the window about both, and it then fills the teams again.
 */
export class GodOfWarMatchEndCom {
  /** Position of the team without `com.shift`, which is the displacement caused by the window's size. */
  private readonly startPosition: { x: number; y: number };
  /** Uids of the player's heroes, or the data of an opponent's heroes. */
  private heroes: (number | EnemyHero)[] = [];
  private power = 0;
  /** Health that earlier fights have left to an opponent's heroes, by their `key`. */
  private enemyHealth: ReadonlyMap<number, number> = new Map();

  /**
   * `index` is the number of the team in events. `ownTeams` returns all teams of the player, if this is one of them.
   */
  constructor(
    readonly com: Team,
    readonly index: number,
    battleType: BattleType,
    private readonly ownTeams?: () => readonly GodOfWarMatchEndCom[],
  ) {
    const { isOwn } = this;
    this.startPosition = { x: com.x - com.shift.x, y: com.y - com.shift.y };
    const isGodOfWar = battleType === BattleType.COMBAT_TYPE_GODOFWAR;
    com.getChild('title').text = isGodOfWar ? teamName(index % TEAMS) : '';
    com.getChild('lst_hero').setRenderer(this, this.drawHero);
    com.getChild('btn_item1').visible = isOwn && isGodOfWar;
    if (!isOwn) return;
    com.draggable = true;
    com.on('dragend', this, this.onDragEnd);
    com.getChild('btn_item1').onClick(this, this.chooseHeroes);
  }

  private get isOwn(): boolean {
    return !!this.ownTeams;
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
    // An enemy's power comes from the server, with `setPowerText`.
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
    this.enemyHealth = health;
  }

  get shownPower(): number {
    return this.power;
  }

  setHide(isHidden: boolean): void {
    this.com.visible = !isHidden;
  }

  clearState(): void {
    this.com.setPage('c_state', Outcome.NONE);
  }

  setBattleResult(isWon: boolean): void {
    this.com.setPage('c_state', isWon ? Outcome.WON : Outcome.LOST);
  }

  /** Moves the team back to its place after a drag. */
  revertSelectedIdx(): void {
    const { startPosition, com } = this;
    com.setXY(startPosition.x + com.shift.x, startPosition.y + com.shift.y);
  }

  /** Draws one place of the team: a hero of the player, a hero of the opponent, or an empty place. */
  private drawHero(place: number, cell: UiOf<'Arena/fighter'>): void {
    const slot = cell.getChild('slot');
    const hero = this.heroes[place];
    // The player's own heroes are given by their uids, enemies by their data.
    const shownHero = typeof hero === 'number' ? ownHero(hero) : enemyHero(hero);
    slot.setPage('is_show', shownHero ? TeamPlace.HERO : TeamPlace.EMPTY);
    // Keeps the level at the same size on the screen when the team is scaled down.
    slot.getChild('text_num').fontSize = LEVEL_FONT_SIZE / this.com.scaleX;
    if (shownHero) ComSlot.createEx(slot, shownHero);
    else ComSlot.clear(slot);
    // A hero of the opponent may have fallen in an earlier fight. The player's own heroes always stand.
    const hasFallen = typeof hero === 'object' && hero.key !== undefined && this.enemyHealth.get(hero.key) === 0;
    slot.setPage('c_dead', hasFallen);
  }

  /** The player has dragged this team. If its centre is now on another of his teams, the two are swapped. */
  private onDragEnd(): void {
    const { com } = this;
    const centre = com.localToStage(com.width / 2, com.height / 2);
    const target = this.ownTeams?.().find(({ com: other, index }) => {
      const { x, y } = other.stageToLocal(centre.x, centre.y);
      const isCentreInside = x > 0 && y > 0 && x < other.width && y < other.height;
      return index !== this.index && isCentreInside;
    });
    this.revertSelectedIdx();
    if (target) GameEventManager.event(GameEventType.GODOFWAR_CHANGE_GROUP, [this.index, target.index]);
  }

  /** Opens the window in which the player chooses the heroes of this team. */
  private chooseHeroes(): void {
    const saveChoice = (uids: number[]) => GameEventManager.event(GameEventType.GODOFWAR_SAVE_HERO, [uids, this.index]);
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
      aryHero: heroCandidates(),
      nGroupUID: this.index,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: Callback.of(null, saveChoice),
    });
  }
}

/** What a slot shows of the player's hero with this uid; null if he has no such hero. */
function ownHero(uid: number) {
  const hero = HeroData.getHeroByUid(uid);
  return hero ? ownHeroSlot(hero) : null;
}

/** What a slot shows of an opponent's hero; null for an empty place. */
function enemyHero(hero: EnemyHero | undefined) {
  if (!hero?.heroId) return null;
  const { heroId, lv, star, heroQuality = 0 } = hero;
  return { type: ComSlot.HERO, itemID: heroId, itemValue: lv, star, potential: heroQuality };
}
