import { Container } from 'pixi.js';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { listen } from '../../engine/Input';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { CityData } from '../../worldmap/CityData';
import { CityWarLogic } from '../CityWarLogic';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { LINES } from './CityWarData';
import { CityWarDisUnit } from './CityWarDisUnit';
import type { CityWarGroupData } from './CityWarGroupData';
import { CityWarGuajiUnit, type IdleGroup } from './CityWarGuajiUnit';
import { DuelMarks } from './DuelMarks';
import { Party } from './lineRules';

/** Pixels between a fighting group and the point where it meets its opponent. */
const DISTANCE_FROM_MEETING = 86;
/** Type of a reward that is shown as a text, without an icon. */
const TEXT_REWARD = 5;
const MOST_REWARD_ICONS = 2;
/** Pixels between the icons of two rewards. */
const ICON_DISTANCE = 50;
/** Pixels between a group's feet and the rewards that are shown above it. */
const REWARD_HEIGHT = 100;
const BONUS_TEXT = 503064;

/**
 * All groups on the battlefield of a city. They stand on three battle lines. The attackers come from the left and the
 * defenders from the right, and where two groups meet, they fight a duel.
 *
 * `init` places the groups of the displayed war. Afterwards the messages of the server add (`place`) and remove groups,
 * begin duels (`clash`) and end them (`battleReward`, `fall`).
 */
export class CityWarBattleField extends Container {
  /** Groups on the battle lines, by uid. */
  readonly groupDisUnits = new Map<string, CityWarDisUnit>();
  /** Groups of the automatic city war that wait at the city (`guajiRefresh`). */
  readonly guajiDisUnits = new Map<string, CityWarGuajiUnit>();
  /** Called with the group that the player has tapped. */
  onTapped: (group: CityWarGroupData) => void = () => {};
  private areDefendersBlue = false;
  /** Groups that have lost a duel and still play their falling animation. */
  private readonly falling = new Set<CityWarDisUnit>();
  private readonly duelMarks: DuelMarks;

  constructor(
    private readonly shadows: UiComponent,
    private readonly bars: UiComponent,
    private readonly pops: UiComponent,
  ) {
    super();
    this.sortableChildren = true;
    this.duelMarks = new DuelMarks(shadows, pops);
  }

  /** Places all groups of the displayed war on the battlefield. */
  init(): void {
    this.clean();
    for (const group of CityWarLogic.cityWarData?.groupDataArr ?? []) this.place(group);
    this.duelMarks.update(this.groupDisUnits.values());
  }

  /** Shows a group on its battle line. A group that is already there is drawn again. */
  place(group: CityWarGroupData): void {
    this.remove(group.uId);
    // Some groups take part in the war without being shown.
    if (group.nodisplay) return;
    const isNpcGroup = !group.type;
    if (isNpcGroup) {
      // The names of NPC groups begin with the level of the city.
      const { cityId = 0 } = CityWarLogic.cityWarData ?? {};
      group.citylevel = CityData.inst.getCityInfo(cityId)?.m_cityLevel || 1;
    }
    const unit = CityWarDisUnit.createCityWar(group, this.shadows, this, this.bars, this.isBlue(group));
    // Groups on a lower line are drawn in front of those behind them.
    unit.zIndex = group.atLine;
    for (const node of [unit, unit.bar.node]) listen(node, 'click', this, this.press, [group]);
    this.groupDisUnits.set(String(group.uId), unit);
  }

  /** Shows the defenders in blue and the attackers in red, or the other way round. */
  showSides(areDefendersBlue: boolean): void {
    if (areDefendersBlue === this.areDefendersBlue) return;
    this.areDefendersBlue = areDefendersBlue;
    for (const unit of this.groupDisUnits.values()) unit.showSide(this.isBlue(unit.data!));
  }

  private isBlue({ party }: CityWarGroupData): boolean {
    return this.areDefendersBlue === (party === Party.DEFENCE);
  }

  private press(group: CityWarGroupData): void {
    this.onTapped(group);
  }

  getGroupDis(uid: string | number): CityWarDisUnit | undefined {
    return this.groupDisUnits.get(String(uid));
  }

  remove(uid: string | number): void {
    this.getGroupDis(uid)?.remove();
    this.groupDisUnits.delete(String(uid));
  }

  /** Plays the falling animation of a beaten group, and then removes the group. */
  fall(uid: string | number): void {
    const unit = this.getGroupDis(uid);
    if (!unit) return;
    this.groupDisUnits.delete(String(uid));
    this.falling.add(unit);
    unit.dodie(
      Callback.of(this, () => {
        this.falling.delete(unit);
        unit.remove();
      }),
    );
  }

  /** Moves two groups towards each other. They strike at each other for `ms` milliseconds. */
  clash(ms: number, groups: readonly CityWarGroupData[]): void {
    const units = groups.flatMap(({ uId }) => this.getGroupDis(uId) ?? []);
    const positions = groups.map(({ atGrid, atLine }) => CityWarLogic.getGridX(atGrid, atLine));
    const meetingPoint = positions.reduce((sum, x) => sum + x, 0) / positions.length;
    for (const unit of units) {
      const isAttacker = unit.data!.party === Party.ATTACK;
      unit.fight(ms, meetingPoint + (isAttacker ? -DISTANCE_FROM_MEETING : DISTANCE_FROM_MEETING));
    }
  }

  /**
   * Shows the winner's rewards above his group: up to two items with icons, and a bonus as a text. `rewards`:
   * "type:id:count,…".
   */
  battleReward(winner: CityWarGroupData, rewards: string): void {
    const unit = this.getGroupDis(winner.uId);
    if (!unit) return;
    const items = splitList(rewards);
    const bonusIndex = items.findIndex((reward) => reward.startsWith(`${TEXT_REWARD}:`));
    if (bonusIndex >= 0) {
      items.splice(bonusIndex, 1);
      CommonLabelController.addController({
        strConName: 'Com_FloatText',
        strTxName: 'up',
        x: unit.x,
        y: unit.y - REWARD_HEIGHT,
        parent: this.pops,
        mapParam: { aryItem: [{ des: TemplateReader.getLanguageById(BONUS_TEXT), moveType: 0 }] },
      });
    }
    items.slice(0, MOST_REWARD_ICONS).forEach((item, i) => {
      const [, id, count] = item.split(':');
      CommonLabelController.addController({
        strConName: 'com_iconlabel',
        strTxName: 'cityWar',
        // The first icon is left of the group's middle, the second right.
        x: unit.x + (i - 0.5) * ICON_DISTANCE,
        y: unit.y - REWARD_HEIGHT,
        parent: this.pops,
        mapParam: { itemURL: ResConfig.getUItemIconUrl(id), itemValue: count },
      });
    });
  }

  /** Called ten times a second: assigns the next grid to groups that have reached their previous one, and marks the duels. */
  loop(): void {
    for (const line of LINES) CityWarLogic.refreshLineTarget(line);
    this.duelMarks.update(this.groupDisUnits.values());
  }

  // Groups of the automatic city war that wait at the city

  /**
   * Shows the groups that wait at the city. `otherGroups`: those of other players, each as "uid|hero|name" with the id
   * of the leading hero.
   */
  guajiRefresh(ownGroups: readonly PlayerGroupsItemData[], otherGroups: readonly string[]): void {
    this.guajiEnd();
    for (const { nUID, aryValidHeroID, strName } of ownGroups)
      this.addIdle(`own ${nUID}`, { heroid: aryValidHeroID[0], name: strName, self: true });
    for (const entry of otherGroups) {
      const [uid, heroid, name = ''] = entry.split('|');
      const isKnownHero = !!TemplateReader.getTemplateById(TemplateReader.HERO, heroid);
      if (isKnownHero) this.addIdle(uid, { heroid: Number(heroid), name, self: false });
    }
  }

  private addIdle(key: string, group: IdleGroup): void {
    this.guajiDisUnits.set(key, CityWarGuajiUnit.create(group, this.shadows, this, this.bars, this.pops));
  }

  guajiEnd(): void {
    for (const unit of this.guajiDisUnits.values()) unit.remove();
    this.guajiDisUnits.clear();
  }

  clean(): void {
    for (const unit of [...this.groupDisUnits.values(), ...this.falling]) unit.remove();
    this.groupDisUnits.clear();
    this.falling.clear();
    this.duelMarks.clear();
    this.guajiEnd();
  }
}
