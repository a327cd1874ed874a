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
import { sendViewHeroInfo } from '../../../social/viewBelongings';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { medalPage } from '../../../ui/widgets/medals';

const { API } = Proto;
const MAX_TEAMS = 20;
/** Id of the text with the title of the first recommended team. The ids for the other teams follow it. */
const FIRST_TITLE_TEXT: TextId = 110199;
/** Portrait beside a recommended team, "portrait:frame". */
const ADVISER_HEAD = '1001:-1';

type TeamRow = UiOf<'Hero3/Com_Lineup.lst_herolineup_item'>;
type OtherPlayer = Reply<'ProtoCampaign_CampaignGetArenaHeroReq'>['userList'][number];

/** Lists teams of other players that contain a certain hero, then teams that are recommended for this hero. */
export class CommonLineup extends QF_Window<'Hero3/Com_Lineup'> {
  private heroId = 0;
  private players: readonly OtherPlayer[] = [];
  /** Recommended teams, each as "hero,hero,…". */
  private recommendedTeams: string[] = [];
  private readonly list = this.view.getChild('lst_herolineup');

  constructor() {
    super('Hero3/Com_Lineup');
    this.list.setVirtual();
    this.list.setRenderer(this, this.drawTeam);
  }

  /** Shows the recommended teams at once, and requests those of other players. `record.tab` is the hero's id. */
  override onDisplay(record: ComPublicData): boolean {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, record.tab);
    if (!hero) return false;
    super.onDisplay(record);
    this.heroId = hero.id;
    this.players = [];
    this.recommendedTeams = splitList(hero.recommend, ';');
    this.draw();
    GameEventManager.onMsg(API.ProtoCampaign_CampaignGetArenaHeroReq, this, this.onReply);
    Requests.send(API.ProtoCampaign_CampaignGetArenaHeroReq, { defId: hero.id });
    return true;
  }

  /** Adds the strongest players who use the hero. A late reply about the previously shown hero is ignored. */
  private onReply({ userList }: Reply<'ProtoCampaign_CampaignGetArenaHeroReq'>): void {
    const isForShownHero = userList.some(({ heroInfo }) => heroInfo.some(({ id }) => id === this.heroId));
    if (!isForShownHero) return;
    this.players = userList;
    this.draw();
  }

  private draw(): void {
    this.list.numItems = Math.min(this.players.length + this.recommendedTeams.length, MAX_TEAMS);
  }

  /** Draws one team. The recommended teams follow those of the players. */
  private drawTeam(index: number, row: TeamRow): void {
    const isBrightRow = index % 2 === 0;
    row.setPage('c_bg', isBrightRow);
    // The first three ranks have a medal.
    row.setPage('c_rank', medalPage(index + 1));
    row.getChild('text_rank').text = String(index + 1);
    const player = this.players[index];
    const isRecommendation = !player;
    const isLegionLeader = !!player?.isMaster;
    row.setPage('c_data', isRecommendation);
    row.setPage('c_tipe', isLegionLeader);
    // Recommended teams show the head of an adviser.
    PlayerHeadFrameLogic.updateHead(row.getChild('com_userhead'), player?.headFrame || ADVISER_HEAD);
    if (isRecommendation) this.drawRecommended(row, index - this.players.length);
    else this.drawPlayer(row, player);
  }

  /** Shows another player's team. A tap on one of the heroes requests his details from the server. */
  private drawPlayer(row: TeamRow, player: OtherPlayer): void {
    row.getChild('text_team_name').text = LegionData.getLegName(player.name, player.factionId);
    row.getChild('text_power').text = ComFunConfig.frameValue2(num(player.power));
    const heroList = row.getChild('lst_herolineup');
    heroList.itemRenderer = (place: number, slot: UiComponent) => {
      const { id, level, star, uid, heroQuality } = player.heroInfo[place];
      showHero(slot, { id, level, star, quality: heroQuality }, () =>
        sendViewHeroInfo({ playerUID: num(player.playerUid), heroUID: num(uid) }),
      );
    };
    heroList.numItems = player.heroInfo.length;
  }

  /** Shows a recommended team. Its heroes have the highest level and star, whether the player owns them or not. */
  private drawRecommended(row: TeamRow, teamIndex: number): void {
    // The titles of the recommended teams have consecutive text ids.
    const titleText = String(FIRST_TITLE_TEXT + teamIndex);
    row.getChild('text_null2').text = TemplateReader.getLanguageById(titleText);
    const heroIds = splitList(this.recommendedTeams[teamIndex]).map(Number);
    const heroList = row.getChild('lst_herolineup');
    heroList.itemRenderer = (place: number, slot: UiComponent) => {
      const id = heroIds[place];
      const hero = { id, level: SysGameConfig.HERO_LV_MAX, star: SysGameConfig.HERO_MAX_STAR_LEVEL, quality: 0 };
      showHero(slot, hero, () => openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true, isPub: true }));
    };
    heroList.numItems = heroIds.length;
  }
}

interface HeroInTeam {
  id: number;
  level: number;
  star: number;
  quality: number;
}

/** Shows a hero of a team with his level, stars and quality. */
function showHero(slot: UiComponent, { id, level, star, quality }: HeroInTeam, onTap: () => void) {
  ComSlot.createEx(slot, {
    type: GameDataConfig.COST_TYPE_HERO,
    itemID: id,
    itemValue: level,
    star,
    potential: quality,
  });
  slot.offAll(slot);
  slot.onClick(slot, onTap);
}
