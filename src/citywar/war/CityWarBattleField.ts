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

/** Of arms, from where two groups meet. */
const REACH = 75;
/** A reward that only its name tells of. */
const BONUS = 5;
const BONUS_TEXT = 503064;

/** Everybody who stands before the city. */
export class CityWarBattleField extends Container {
  readonly groupDisUnits = new Map<string, CityWarDisUnit>();
  readonly guajiDisUnits = new Map<string, CityWarGuajiUnit>();
  /** Somebody wants to know more of a group. */
  pressed: (group: CityWarGroupData) => void = () => {};
  private readonly falling = new Set<CityWarDisUnit>();

  constructor(
    private readonly shadows: UiComponent,
    private readonly bars: UiComponent,
    private readonly pops: UiComponent,
  ) {
    super();
    this.sortableChildren = true;
  }

  /** All groups of the war that is shown now. */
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
    this.pressed(group);
  }

  getGroupDis(uid: string | number): CityWarDisUnit | undefined {
    return this.groupDisUnits.get(String(uid));
  }

  remove(uid: string | number): void {
    this.getGroupDis(uid)?.remove();
    this.groupDisUnits.delete(String(uid));
  }

  /** Where it has been beaten. */
  fall(uid: string | number): void {
    const unit = this.getGroupDis(uid);
    if (!unit) return;
    this.groupDisUnits.delete(String(uid));
    this.falling.add(unit);
    unit.dodie(Callback.of(this, this.buried, [unit]));
  }

  /** Groups that fight each other meet in the middle. */
  clash(length: number, groups: readonly CityWarGroupData[]): void {
    const units = groups.flatMap(({ uId }) => this.getGroupDis(uId) ?? []);
    const places = groups.map(({ atGrid, atLine }) => CityWarLogic.getGridX(atGrid, atLine));
    const middle = places.reduce((sum, x) => sum + x, 0) / places.length;
    for (const unit of units) unit.fight(length, middle + (unit.data!.party ? REACH : -REACH));
    if (units.length < 2) return;
    const dust = UiPackage.create('UIAni', 'ani_battle');
    if (!dust) return;
    dust.setPivot(0.5, 0.5, true);
    dust.setXY(middle, units[0].y - 50);
    this.pops.addChild(dust);
    timer.once(length, dust, () => dust.dispose());
  }

  /** What the winner has found floats over him. */
  battleReward(winner: CityWarGroupData, rewards: string): void {
    const unit = this.getGroupDis(winner.uId);
    if (!unit) return;
    const all = splitList(rewards);
    const bonus = all.findIndex((reward) => reward.startsWith(`${BONUS}:`));
    if (bonus >= 0) {
      all.splice(bonus, 1);
      CommonLabelController.addController({
        strConName: 'Com_FloatText',
        strTxName: 'up',
        x: unit.x,
        y: unit.y - 100,
        parent: this.pops,
        mapParam: { aryItem: [{ des: TemplateReader.getLanguageById(BONUS_TEXT), moveType: 0 }] },
      });
    }
    all.slice(0, 2).forEach((reward, k) => {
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

  private buried(unit: CityWarDisUnit): void {
    this.falling.delete(unit);
    unit.remove();
  }

  /** Ten times a second those who have arrived get their next goals. */
  loop(): void {
    for (const line of LINES) CityWarLogic.refreshLineTarget(line);
  }

  // Groups that wait there by themselves

  guajiRefresh(own: readonly PlayerGroupsItemData[], others: readonly string[]): void {
    this.guajiEnd();
    for (const { nUID, aryValidHeroID, strName } of own)
      this.addIdle(`own ${nUID}`, { heroid: aryValidHeroID[0], name: strName, self: true });
    for (const entry of others) {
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
