import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../proto/gen/messages';
import type { ArmyClassData } from './ArmyClassData';
import { CampChecks } from './CampChecks';
import { byPower } from './CampStore';

type Id = number | string;

/** The troop types of the player. */
export class CampData extends CampChecks {
  private static _inst: CampData | null = null;

  static get inst(): CampData {
    return (CampData._inst ??= new CampData());
  }

  /** One level and experience of refinement for all troop types. */
  RefreshLv = 0;
  RefreshExp = 0;
  /** The first answer of the barracks has come. */
  firstRefresh = false;
  /** A refinement is under way. */
  cantRfresh = false;
  continuousUp = 0;
  newActiveArmyID: Record<string, boolean> = {};
  newArmyID = 0;
  /** Skills that a star has just opened, by troop type and skill. */
  campStarSkill: Record<string, boolean> = {};
  // What the troop pages keep from before a step, to show what it has changed.
  campOldProp: Record<string, number> = {};
  lastAttibute: Record<string, number> = {};
  heroPreviousLv = 0;
  CampBindHeroPower = 0;

  receiveLogin(): void {}

  clearData(): void {
    this.m_mapData.clear();
    this.army = [];
    this.campIDary = [];
    this.armyActive = null;
    this.newActiveArmyID = {};
    this.campStarSkill = {};
    this.campOldProp = {};
    this.lastAttibute = {};
    this.heroPreviousLv = this.CampBindHeroPower = this.continuousUp = 0;
    this.newArmyID = this.RefreshLv = this.RefreshExp = 0;
    this.firstRefresh = this.cantRfresh = false;
  }

  initRefresh(level: number, experience: number): void {
    this.RefreshLv = level;
    this.RefreshExp = experience;
  }

  /** Troop types that become the player's own are shown as new. */
  updataActive(infos: readonly Messages['ProtoBarracks.SoldierInfo'][]): void {
    for (const { soldierId } of infos) {
      if (!this.firstRefresh || this.getIsHadArmy(soldierId)) continue;
      this.newActiveArmyID[soldierId] = true;
      this.newArmyID = soldierId;
    }
  }

  /** Those that can gain a star first, then those ready to be activated, then those that heroes lead. */
  sortCampNew(a: ArmyClassData, b: ArmyClassData): number {
    const canRise = (troop: ArmyClassData) =>
      Number(troop.star < GameDataConfig.HERO_WITHOUT_UPSKILL && this.getRedPoiforStar(troop.star, troop));
    const led = (troop: ArmyClassData) => Number(troop.ithero > 0);
    const rising = canRise(a);
    return (
      canRise(b) - rising || (rising ? b.power - a.power : 0) || b.islock - a.islock || led(b) - led(a) || byPower(a, b)
    );
  }

  // Whom the things of a gift help

  /** `kind` 5 and 6 stars, 7 refinement, 8 support. Each item is type, id and count. */
  getArmyAry(items: readonly (readonly Id[])[], kind: number): ArmyClassData[] {
    const { HOME_CAMP_UPSTAR, HOME_CAMP_REFREMENT, HOME_CAMP_SUP } = FunctionManageIdx;
    const gate = { 5: HOME_CAMP_UPSTAR, 6: HOME_CAMP_UPSTAR, 7: HOME_CAMP_REFREMENT, 8: HOME_CAMP_SUP }[kind];
    if (gate !== undefined && !this.isOpen(gate)) return [];
    const Config = GameDataConfig;
    const souls: readonly number[] = [
      Config.ARMY_SOUL,
      Config.ARMY_USESOUL,
      Config.ARMY_LENGEDSOUL,
      Config.ARMY_GODSOUL,
    ];
    const most = Number(TemplateReader.getGameConfig(105031));
    let awakening = false;
    return items.flatMap(([, item]) => {
      const id = Number(item);
      const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
      const type = Number(row?.type);
      if (type === Config.ITEM_TYPE_ARMY_FRAGMENT)
        return this.getArmyData().filter((troop) => troop.id === Number(row?.data));
      if (type !== Config.ITEM_TYPE_ITEM && type !== Config.ITEM_TYPE_USE) return [];
      if (souls.includes(id)) return this.getNeedCampAry(Number(row?.data));
      if (id === Config.ARMY_XILIAN_ITEM) return this.getPowerFiveArmy(most);
      if (id === Config.ARMY_ZHUFU_ITEM) return this.getFrontArmy();
      if ((id !== Config.ARMY_JXSTONE && id !== Config.ARMY_JXSTONE_PIECE) || awakening) return [];
      awakening = true;
      return this.getNeedCampAry(0);
    });
  }

  /** The strongest that still gain stars; quality 0 stands for those that awaken. */
  getNeedCampAry(quality: number): ArmyClassData[] {
    const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
    return this.getArmyData()
      .sort(byPower)
      .filter(
        (troop) =>
          troop.star < HERO_STAR && (quality === 0 ? troop.star >= HERO_WITHOUT_UPSKILL : troop.quality === quality),
      )
      .slice(0, Number(TemplateReader.getGameConfig(105031)));
  }

  /** The strongest that support has opened for. */
  getFrontArmy(): ArmyClassData[] {
    return this.getArmyData()
      .sort(byPower)
      .filter((troop) => troop.star >= CampChecks.JCStar)
      .slice(0, Number(TemplateReader.getGameConfig(105031)));
  }
}
