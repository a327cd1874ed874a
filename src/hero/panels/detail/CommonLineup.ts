import { ComFunConfig } from '../../../core/ComFunConfig';
import type { ComPublicData } from '../../../core/ComPublicData';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { splitList } from '../../../core/splitList';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { LegionData } from '../../../legion/LegionData';
import { PlayerHeadFrameLogic } from '../../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../../proto/Proto';
import { ChatLogic } from '../../../social/ChatLogic';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { medalPage } from '../../../ui/widgets/medals';

const { API } = Proto;
const MAX_ROWS = 20;
/** Id of the text with the title of the first recommended team. The ids for the other teams follow it. */
const FIRST_TITLE_TEXT: TextId = 110199;
const ADVISER_HEAD = '1001:-1';

type Line = UiOf<'Hero3/Com_Lineup.lst_herolineup_item'>;
type OtherPlayer = Reply<'ProtoCampaign_CampaignGetArenaHeroReq'>['userList'][number];

/** Lists teams of other players that contain a certain hero, then teams that are recommended for this hero. */
export class CommonLineup extends QF_Window<'Hero3/Com_Lineup'> {
  private hero = 0;
  private players: readonly OtherPlayer[] = [];
  private teams: string[] = [];
  private readonly list = this.view.getChild('lst_herolineup');

  constructor() {
    super('Hero3/Com_Lineup');
    this.list.setVirtual();
    this.list.setRenderer(this, this.drawLine);
  }

  override onDisplay(record: ComPublicData): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, record.tab);
    if (!row) return false;
    super.onDisplay(record);
    this.hero = row.id;
    this.players = [];
    this.teams = splitList(row.recommend, ';');
    this.draw();
    GameEventManager.onMsg(API.ProtoCampaign_CampaignGetArenaHeroReq, this, this.onReply);
    Requests.send(API.ProtoCampaign_CampaignGetArenaHeroReq, { defId: row.id });
    return true;
  }

  /** A late reply about the previously shown hero is ignored. */
  private onReply({ userList }: Reply<'ProtoCampaign_CampaignGetArenaHeroReq'>): void {
    if (userList.every(({ heroInfo }) => heroInfo.every(({ id }) => id !== this.hero))) return;
    this.players = userList;
    this.draw();
  }

  private draw(): void {
    this.list.numItems = Math.min(this.players.length + this.teams.length, MAX_ROWS);
  }

  private drawLine(index: number, line: Line): void {
    line.setPage('c_bg', index % 2 ? 0 : 1);
    line.setPage('c_rank', medalPage(index + 1));
    line.getChild('text_rank').text = String(index + 1);
    const lord = this.players[index];
    line.setPage('c_data', lord ? 0 : 1);
    line.setPage('c_tipe', lord?.isMaster);
    PlayerHeadFrameLogic.updateHead(line.getChild('com_userhead'), lord?.headFrame || ADVISER_HEAD);
    if (lord) this.drawPlayer(line, lord);
    else this.drawRecommended(line, index - this.players.length);
  }

  private drawPlayer(line: Line, lord: OtherPlayer): void {
    line.getChild('text_team_name').text = LegionData.getLegName(lord.name, lord.factionId);
    line.getChild('text_power').text = ComFunConfig.frameValue2(num(lord.power));
    const heroes = line.getChild('lst_herolineup');
    heroes.itemRenderer = (i: number, slot: UiComponent) => {
      const { id, level, star, uid, heroQuality } = lord.heroInfo[i];
      showHero(slot, id, level, star, heroQuality, () =>
        ChatLogic.sendViewHeroInfo({ playerUID: num(lord.playerUid), heroUID: num(uid) }),
      );
    };
    heroes.numItems = lord.heroInfo.length;
  }

  private drawRecommended(line: Line, index: number): void {
    line.getChild('text_null2').text = TemplateReader.getLanguageById(String(FIRST_TITLE_TEXT + index));
    const ids = splitList(this.teams[index]).map(Number);
    const heroes = line.getChild('lst_herolineup');
    heroes.itemRenderer = (i: number, slot: UiComponent) =>
      showHero(slot, ids[i], SysGameConfig.HERO_LV_MAX, SysGameConfig.HERO_MAX_STAR_LEVEL, 0, () =>
        openPanel(PanelManageIdx.HERO_SHARE, { id: ids[i], shareType: 1, isMax: true, isPub: true }),
      );
    heroes.numItems = ids.length;
  }
}

function showHero(slot: UiComponent, id: number, level: number, star: number, potential: number, press: () => void) {
  ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_HERO, itemID: id, itemValue: level, star, potential });
  slot.offAll(slot);
  slot.onClick(slot, press);
}
