import { Container } from 'pixi.js';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { listen } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { CityData } from '../../worldmap/CityData';
import { CityWarLogic } from '../CityWarLogic';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { LINES } from './CityWarData';
import { CityWarDisUnit } from './CityWarDisUnit';
import type { CityWarGroupData } from './CityWarGroupData';
import { CityWarGuajiUnit, type IdleGroup } from './CityWarGuajiUnit';

/** Pixels between a fighting group and the point where it meets its opponent. */
const DISTANCE_FROM_MEETING = 75;
/** Type of a reward that is shown as a text, without an icon. */
const TEXT_REWARD = 5;
const BONUS_TEXT = 503064;

/** All groups on the battlefield of a city. */
export class CityWarBattleField extends Container {
  readonly groupDisUnits = new Map<string, CityWarDisUnit>();
  readonly guajiDisUnits = new Map<string, CityWarGuajiUnit>();
  /** Called with the group that the player has tapped. */
  onTapped: (group: CityWarGroupData) => void = () => {};
  private readonly falling = new Set<CityWarDisUnit>();

  constructor(
    private readonly shadows: UiComponent,
    private readonly bars: UiComponent,
    private readonly pops: UiComponent,
  ) {
    super();
    this.sortableChildren = true;
  }

  /** Places all groups of the displayed war on the battlefield. */
  init(): void {
    this.clean();
    for (const group of CityWarLogic.cityWarData?.groupDataArr ?? []) this.place(group);
  }

  place(group: CityWarGroupData): void {
    this.remove(group.uId);
    if (group.nodisplay) return;
    const { cityId = 0 } = CityWarLogic.cityWarData ?? {};
    if (!group.type) group.citylevel = CityData.inst.getCityInfo(cityId)?.m_cityLevel || 1;
    const unit = CityWarDisUnit.createCityWar(group, this.shadows, this, this.bars);
    unit.zIndex = group.atLine;
    for (const node of [unit, unit.bar.node]) listen(node, 'click', this, this.press, [group]);
    this.groupDisUnits.set(String(group.uId), unit);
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
    unit.dodie(Callback.of(this, this.removeFallen, [unit]));
  }

  /** Moves two groups towards each other to fight for `length` milliseconds. */
  clash(length: number, groups: readonly CityWarGroupData[]): void {
    const units = groups.flatMap(({ uId }) => this.getGroupDis(uId) ?? []);
    const places = groups.map(({ atGrid, atLine }) => CityWarLogic.getGridX(atGrid, atLine));
    const middle = places.reduce((sum, x) => sum + x, 0) / places.length;
    for (const unit of units)
      unit.fight(length, middle + (unit.data!.party ? DISTANCE_FROM_MEETING : -DISTANCE_FROM_MEETING));
    if (units.length < 2) return;
    const dust = UiPackage.create('UIAni', 'ani_battle');
    if (!dust) return;
    dust.setPivot(0.5, 0.5, true);
    dust.setXY(middle, units[0].y - 50);
    this.pops.addChild(dust);
    timer.once(length, dust, () => dust.dispose());
  }

  /** Shows the winner's rewards above his group. */
  battleReward(winner: CityWarGroupData, rewards: string): void {
    const unit = this.getGroupDis(winner.uId);
    if (!unit) return;
    const entries = splitList(rewards);
    const bonus = entries.findIndex((reward) => reward.startsWith(`${TEXT_REWARD}:`));
    if (bonus >= 0) {
      entries.splice(bonus, 1);
      CommonLabelController.addController({
        strConName: 'Com_FloatText',
        strTxName: 'up',
        x: unit.x,
        y: unit.y - 100,
        parent: this.pops,
        mapParam: { aryItem: [{ des: TemplateReader.getLanguageById(BONUS_TEXT), moveType: 0 }] },
      });
    }
    entries.slice(0, 2).forEach((reward, k) => {
      const [, id, count] = reward.split(':');
      CommonLabelController.addController({
        strConName: 'com_iconlabel',
        strTxName: 'cityWar',
        x: unit.x + 50 * k - 25,
        y: unit.y - 100,
        parent: this.pops,
        mapParam: { itemURL: ResConfig.getUItemIconUrl(id), itemValue: count },
      });
    });
  }

  private removeFallen(unit: CityWarDisUnit): void {
    this.falling.delete(unit);
    unit.remove();
  }

  /** Called ten times a second: assigns the next grid to groups that have reached their previous one. */
  loop(): void {
    for (const line of LINES) CityWarLogic.refreshLineTarget(line);
  }

  // Groups of the automatic city war that wait at the city

  guajiRefresh(ownGroups: readonly PlayerGroupsItemData[], otherGroups: readonly string[]): void {
    this.guajiEnd();
    for (const { nUID, aryValidHeroID, strName } of ownGroups)
      this.addIdle(`own ${nUID}`, { heroid: aryValidHeroID[0], name: strName, self: true });
    for (const entry of otherGroups) {
      const [uid, heroid, name = ''] = entry.split('|');
      if (TemplateReader.getTemplateById(TemplateReader.HERO, heroid))
        this.addIdle(uid, { heroid: Number(heroid), name, self: false });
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
    this.guajiEnd();
  }
}
