import { Setting } from '../../core/settings';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { PalaceData } from '../../court/PalaceData';
import { timer } from '../../engine/Timers';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ResouMapData } from '../ResouMapData';
import { RMapFieldInfo_Collect } from './bodies';
import type { PartData } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';

const { INSTANCE_GWLR } = FunctionManageIdx;
const ORDINARY = 4;
const SHOWN_FOR = Setting.HUNT_LASTS;
const RESERVED_FOR = Setting.HUNT_RESERVED;
const RESERVED = { ours: 907019, oursOver: 907020, theirs: 907021, free: 907022 } as const;
const LEAVES_IN = Text.LEAVES_IN;
const NO_LEGION = Text.NO_LEGION;
const HELP_LINE = 11;

/** A monster that somebody has tracked down. */
export class RMapFieldInfo_MonsterHunter extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_monsterhunter');
    this.m_comBase.findChild('Btn_help')?.onClick(this, this.onClickHelp);
  }

  private get monster() {
    const { x, y } = this.detailsData.pos;
    return ResouMapData.getMapResDataToXY(x, y);
  }

  /** When it was tracked down. */
  private get since(): number {
    return this.monster?.wildMonsterRefreshTime ?? this.detailsData.wildMonsterRefreshTime;
  }

  private get isFinder(): boolean {
    return this.detailsData.playerUid === CharData.playerUid;
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    const { detailsData: info, monster } = this;
    if (monster) monster.index = info.index;
    this.warn();
    this.setButton('Btn_hunter', Text.HUNT);
    this.showDrops();
    this.write('Text_MonPower', ComFunConfig.frameValue2(info.power));
    this.write('Text_playerName', info.playerName);
    const isPlot = this.m_comBase.findController('c_type')?.selectedIndex === 1;
    this.m_comBase.setPage('c_monster', this.isFinder ? (isPlot ? 3 : 0) : isPlot ? 2 : 1);
    const isOrdinary = info.elementType === ORDINARY;
    this.see('Text_time', !isOrdinary);
    if (!isOrdinary) this.judgeHelp();
    const refresh = isOrdinary ? this.OrdinaryMonsterReminder : this.timeUpData;
    refresh.call(this);
    timer.loop(isOrdinary ? 600 : 400, this, refresh);
    if (FunctionManage.inst.IsOpen(INSTANCE_GWLR)) return;
    this.setButton('Btn_hunter', null, false);
    this.write('Text_Caveat', FunctionManage.inst.getMixFunctionTm(INSTANCE_GWLR)?.memo ?? '');
  }

  private judgeHelp(): void {
    const { factionUid, factionHelpNum, totalHelpNum, difPlayerUids } = this.detailsData;
    if (this.isFinder) return;
    const isAlly = ResouMapData.IsSameLegion(factionUid);
    const refusal = isAlly
      ? factionHelpNum >= totalHelpNum && Text.LEGION_HELPS_SPENT
      : difPlayerUids.includes(CharData.playerUid) && Text.FOUGHT_ALREADY;
    if (!refusal) return;
    this.setButton('Btn_hunter', null, false);
    this.warn(refusal);
  }

  /** For a while only the finder and his legion may fight it. */
  private OrdinaryMonsterReminder(): void {
    if (!FunctionManage.inst.IsOpen(INSTANCE_GWLR)) return;
    const left = this.since + numberSetting(RESERVED_FOR) - CharData.time;
    const isOurs = this.isFinder || ResouMapData.IsSameLegion(this.detailsData.factionUid);
    const isReserved = left >= 0;
    if (isReserved) this.warn(isOurs ? RESERVED.ours : RESERVED.theirs, ComFunConfig.frameTime(left));
    else this.warn(isOurs ? RESERVED.oursOver : RESERVED.free);
    this.setButton('Btn_hunter', null, isOurs || !isReserved);
    if (!isReserved) timer.clear(this, this.OrdinaryMonsterReminder);
  }

  private timeUpData(): void {
    const left = this.since + numberSetting(SHOWN_FOR) - CharData.time;
    if (left < 0) this.closeInterface();
    else this.write('Text_time', TemplateReader.getLanguageById2(LEAVES_IN, ComFunConfig.frameTime(left)));
  }

  private onClickHelp(): void {
    const { elementType, totalHelpNum, factionHelpNum, name, npcLv, pos } = this.detailsData;
    if (!LegionData.inst.legionID) return prompt(NO_LEGION);
    const isOrdinary = elementType === ORDINARY;
    if (!isOrdinary && totalHelpNum <= factionHelpNum) return prompt(Text.NO_HELPS_LEFT);
    ChatLogic.sendChatLinkInfo({
      chatLinkID: HELP_LINE,
      strChannel: ChatTypeInterface.CHAT_TYPE_LEGION,
      linkType: SysGameConfig.CHAT_LINK_TYPE_RMAP_POS,
      linkValue: `${pos.x},${pos.y}`,
      linkText: isOrdinary ? `${name}Lv.${npcLv}` : name,
    });
  }
}

/** A king's treasure. */
export class RMapFieldInfo_Diamond extends RMapFieldInfo_Collect {
  constructor() {
    super('RMapFieldInfo_diamond');
  }

  override collectionTimeUpData(): void {
    super.collectionTimeUpData();
    const { x, y } = this.detailsData.pos;
    const kind = ResouMapData.getMapResDataToXY(x, y)?.TreasureType ?? 0;
    const now = CharData.time;
    const treasure = PalaceData.inst.getTreasureInfo(kind);
    if (!treasure) {
      this.closeInterface();
      return;
    }
    const isComing = PalaceData.inst.TreasureState(kind, now, true) === 1;
    const left = (isComing ? treasure.NoticeTime : treasure.EndTime) - now;
    this.write(
      'Text_limtedtime',
      left > 0
        ? TemplateReader.getLanguageById2(
            isComing ? Text.GATHERING_OPENS_IN : Text.GATHERING_ENDS_IN,
            ComFunConfig.frameTime(left),
          )
        : '',
    );
    const march = this.collectingMarch;
    const isFree = !march || march.IsMy() || (!march.IsSameLegionOrMy() && !march.IsProtectiveTime());
    for (const button of ['Btn_Attack', 'Btn_collect']) this.setButton(button, null, !isComing && isFree);
  }
}

/** A hero of legend. */
export class RMapFieldInfo_GodHero extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_godhero');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    const { pos, power } = this.detailsData;
    const hero = ResouMapData.getMapResDataToXY(pos.x, pos.y);
    const server = hero?.serverId ?? 0;
    this.warn();
    this.setButton('Btn_hunter', Text.HUNT);
    this.showDrops();
    this.m_comBase.setPage('c_godherotype', hero?.godHeroType === 1 ? 1 : 0);
    this.write('Text_servernum', `[s${server}]${CrossServerLogic.inst.getServiceName(server)}`);
    this.write('Text_MonPower', ComFunConfig.frameValue2(power));
  }
}
