import { Setting } from '../../core/settings';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ResouMapData } from '../ResouMapData';
import type { PartData } from './details';
import { RMapFieldInfoPartBase, SAME_TITLE } from './RMapFieldInfoPartBase';
import { ElementType } from '../rules';

// In the monster hunt, a player tracks down a monster, which then stands on the treasure map for some time. An ordinary
// monster is at first reserved for this player and his legion. Against a boss, other players can help a limited number
// of times.
//
// This is the body of the window that describes such a monster (`RMapFieldInfo`). The window calls `showPart` whenever
// it has received new details. Countdowns then update themselves.

const { INSTANCE_GWLR } = FunctionManageIdx;
const HUNT_DURATION_SETTING = Setting.HUNT_LASTS;
const RESERVED_SECONDS_SETTING = Setting.HUNT_RESERVED;
/** Texts for the finder and his legion, and for all other players, while the monster is reserved and afterwards. */
const RESERVATION_TEXTS = {
  reservedForUs: 907019,
  noLongerForUs: 907020,
  reservedForOthers: 907021,
  freeForAll: 907022,
} as const;

const LEAVES_IN_TEXT = Text.LEAVES_IN;
const NO_LEGION_TEXT = Text.NO_LEGION;
const HELP_CHAT_LINK = 11;
const MS_BETWEEN_BOSS_UPDATES = 400;
const MS_BETWEEN_RESERVATION_UPDATES = 600;

/** Pages of the controller `c_monster`: who has found the monster, and whether the player can also take the plot. */
enum FinderPage {
  PLAYER,
  OTHER,
  OTHER_AND_PLOT,
  PLAYER_AND_PLOT,
}

/** Body of the window for a monster of the monster hunt, which a player has tracked down. */
export class RMapFieldInfo_MonsterHunter extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_monsterhunter');
    this.m_comBase.findChild('Btn_help')?.onClick(this, this.onClickHelp);
  }

  private get monster() {
    const { x, y } = this.detailsData.pos;
    return ResouMapData.getMapResDataToXY(x, y);
  }

  /** Server time at which the monster was tracked down. If the map has not received the monster yet, the reply has it. */
  private get foundAt(): number {
    return this.monster?.wildMonsterRefreshTime ?? this.detailsData.wildMonsterRefreshTime;
  }

  private get isHuntUnlocked(): boolean {
    return FunctionManage.inst.IsOpen(INSTANCE_GWLR);
  }

  private get isFinder(): boolean {
    return this.detailsData.playerUid === CharData.playerUid;
  }

  /** Shows the monster, who has tracked it down, and whether the player can fight it. */
  override showPart(data: PartData): void {
    super.showPart(data);
    const { detailsData: info, monster } = this;
    // The order to hunt this monster names it by its `index`.
    if (monster) monster.index = info.index;
    this.setButton('Btn_hunter', Text.HUNT);
    this.showDrops();
    this.setText('Text_MonPower', ComFunConfig.frameValue2(info.power));
    this.setText('Text_playerName', info.playerName);
    this.m_comBase.setPage('c_monster', this.finderPage);

    if (!this.isHuntUnlocked) {
      this.setButton('Btn_hunter', SAME_TITLE, false);
      const howToUnlock = FunctionManage.inst.getMixFunctionTm(INSTANCE_GWLR)?.memo ?? '';
      this.setText('Text_Caveat', howToUnlock);
    }
    const isBoss = info.elementType !== ElementType.HUNTED_MONSTER;
    this.setVisible('Text_time', isBoss);
    if (isBoss) {
      // A boss leaves after a while, and only some players may help to fight him.
      if (this.isHuntUnlocked) this.checkHelpLimit();
      this.timeUpData();
      timer.loop(MS_BETWEEN_BOSS_UPDATES, this, this.timeUpData);
    } else {
      // A monster that is no boss is reserved for its finder and his legion at first.
      this.OrdinaryMonsterReminder();
      timer.loop(MS_BETWEEN_RESERVATION_UPDATES, this, this.OrdinaryMonsterReminder);
    }
  }

  private get finderPage(): FinderPage {
    if (this.isFinder) return this.hasPlotButton ? FinderPage.PLAYER_AND_PLOT : FinderPage.PLAYER;
    return this.hasPlotButton ? FinderPage.OTHER_AND_PLOT : FinderPage.OTHER;
  }

  /**
   * Players can help to fight another player's boss: his legion a number of times together, each other player once. If the
   * player can no longer help, disables the button and says why.
   */
  private checkHelpLimit(): void {
    const { factionUid, factionHelpNum, totalHelpNum, difPlayerUids } = this.detailsData;
    if (this.isFinder) return;
    const isAlly = ResouMapData.IsSameLegion(factionUid);
    const areHelpsSpent = factionHelpNum >= totalHelpNum;
    const hasFought = difPlayerUids.includes(CharData.playerUid);
    const mayHelp = isAlly ? !areHelpsSpent : !hasFought;
    if (mayHelp) return;
    this.setButton('Btn_hunter', SAME_TITLE, false);
    this.setWarning(isAlly ? Text.LEGION_HELPS_SPENT : Text.FOUGHT_ALREADY);
  }

  /**
   * After a monster that is no boss is found, only the finder and his legion can fight it for a while. Shows the remaining
   * time and disables the button for other players.
   */
  private OrdinaryMonsterReminder(): void {
    // Until the player has unlocked the hunt, the warning says how to unlock it.
    if (!this.isHuntUnlocked) return;
    const secondsLeft = this.foundAt + numberSetting(RESERVED_SECONDS_SETTING) - CharData.time;
    const isOurs = this.isFinder || ResouMapData.IsSameLegion(this.detailsData.factionUid);
    const isReserved = secondsLeft >= 0;
    if (isReserved) {
      const text = isOurs ? RESERVATION_TEXTS.reservedForUs : RESERVATION_TEXTS.reservedForOthers;
      this.setWarning(text, ComFunConfig.frameTime(secondsLeft));
    } else {
      this.setWarning(isOurs ? RESERVATION_TEXTS.noLongerForUs : RESERVATION_TEXTS.freeForAll);
      // The countdown is over.
      timer.clear(this, this.OrdinaryMonsterReminder);
    }
    const canFight = isOurs || !isReserved;
    this.setButton('Btn_hunter', SAME_TITLE, canFight);
  }

  /** Shows when the boss leaves the map, and closes the window then. */
  private timeUpData(): void {
    const secondsLeft = this.foundAt + numberSetting(HUNT_DURATION_SETTING) - CharData.time;
    if (secondsLeft < 0) this.closeInterface();
    else
      this.setText('Text_time', TemplateReader.getLanguageById2(LEAVES_IN_TEXT, ComFunConfig.frameTime(secondsLeft)));
  }

  /** Asks the legion for help by a chat message with a link to the monster. */
  private onClickHelp(): void {
    const { elementType, totalHelpNum, factionHelpNum, name, npcLv, pos } = this.detailsData;
    if (!LegionData.inst.legionID) return prompt(NO_LEGION_TEXT);
    const isOrdinary = elementType === ElementType.HUNTED_MONSTER;
    const areHelpsSpent = factionHelpNum >= totalHelpNum;
    if (!isOrdinary && areHelpsSpent) return prompt(Text.NO_HELPS_LEFT);
    ChatLogic.sendChatLinkInfo({
      chatLinkID: HELP_CHAT_LINK,
      strChannel: ChatTypeInterface.CHAT_TYPE_LEGION,
      linkType: SysGameConfig.CHAT_LINK_TYPE_RMAP_POS,
      linkValue: `${pos.x},${pos.y}`,
      linkText: isOrdinary ? `${name}Lv.${npcLv}` : name,
    });
  }
}
