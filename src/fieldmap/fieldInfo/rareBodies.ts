import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TreasureStage } from '../../court/BaseTreasureClass';
import { PalaceData } from '../../court/PalaceData';
import { Legends } from '../../events/godHeroRules';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import { RMapFieldInfo_Collect } from './bodies';
import type { PartData } from './details';
import { RMapFieldInfoPartBase, SAME_TITLE } from './RMapFieldInfoPartBase';
/** Option of `TreasureState`: also finds treasures of other servers. */
const OF_ANY_SERVER = true;

/** Body of the window for a temporary treasure (`BaseTreasureClass`), which marches gather like a resource. */
export class RMapFieldInfo_Diamond extends RMapFieldInfo_Collect {
  constructor() {
    super('RMapFieldInfo_diamond');
  }

  /**
   * Shows how far gathering has come, and when the treasure opens or ends. Before it opens, no march can go there.
   */
  override collectionTimeUpData(): void {
    super.collectionTimeUpData();
    const { x, y } = this.detailsData.pos;
    const treasureType = ResouMapData.getMapResDataToXY(x, y)?.TreasureType ?? 0;
    const now = CharData.time;
    const treasure = PalaceData.inst.getTreasureInfo(treasureType);
    if (!treasure) {
      this.closeInterface();
      return;
    }
    const isAnnounced = PalaceData.inst.TreasureState(treasureType, now, OF_ANY_SERVER) === TreasureStage.ANNOUNCED;
    if (isAnnounced) this.showTime(Text.GATHERING_OPENS_IN, treasure.NoticeTime - now);
    else this.showTime(Text.GATHERING_ENDS_IN, treasure.EndTime - now);
    const canUseButtons = !isAnnounced && this.isAccessible;
    for (const button of ['Btn_Attack', 'Btn_collect']) this.setButton(button, SAME_TITLE, canUseButtons);
  }

  private showTime(text: TextId, secondsLeft: number): void {
    const time = secondsLeft > 0 ? TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(secondsLeft)) : '';
    this.setText('Text_limtedtime', time);
  }

  /** Whether the treasure is free, or held by the player's own march or by a march that he can attack. */
  private get isAccessible(): boolean {
    const march = this.collectingMarch;
    if (!march || march.IsMy()) return true;
    return !march.IsSameLegionOrMy() && !march.IsProtectiveTime();
  }
}

/** Body of the window for a legendary hero, who stands on the map like a monster and can be hunted. */
export class RMapFieldInfo_GodHero extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_godhero');
  }

  /** Shows a legendary hero whom players can hunt: his power, his rewards, and the server to which he belongs. */
  override showPart(data: PartData): void {
    super.showPart(data);
    const { pos, power } = this.detailsData;
    const hero = ResouMapData.getMapResDataToXY(pos.x, pos.y);
    const server = hero?.serverId ?? 0;
    this.setButton('Btn_hunter', Text.HUNT);
    this.showDrops();
    this.m_comBase.setPage('c_godherotype', hero?.godHeroType === Legends.MISSION);
    this.setText('Text_servernum', `[s${server}]${CrossServerLogic.inst.getServiceName(server)}`);
    this.setText('Text_MonPower', ComFunConfig.frameValue2(power));
  }
}
