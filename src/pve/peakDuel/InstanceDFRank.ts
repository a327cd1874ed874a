/*
 * Draws the star ranking, the player's own place below it and the hero whose souls the first prize
 * gives. Opening the window requests the ranking and at once draws what `InstanceDFDJLogic` holds;
 * the message for the reply then runs `update` again. The window keeps no copy of the ranking, so
 * each redraw and each row reads the current one there. The prize texts come from the same place,
 * by rank. `showPrize` runs only when the window opens, since the ranking doesn't affect it.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { clearHeroPortrait } from '../../core/heroPortrait';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { itemRow } from '../../items/itemRow';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { drawPlaceLook } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { topRankPage } from '../topRankPage';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';

const { SKILL } = ComSlot;

/** The first prize begins with a hero's souls, as "type:item:count". The item names the hero in `data`, as "hero:…". */
function firstPrizeHero() {
  // For a reward text such as "5:301:20,1:2:100", the first piece is "5:301:20" and its middle
  // part, "301", is the item id. If the `data` of that item is "12:1", the hero id is "12".
  const [soulReward] = InstanceDFDJLogic.getRewardByIdX(1).split(',');
  const soulItem = itemRow(soulReward.split(':')[1]);
  const [heroId] = String(soulItem?.data).split(':');
  return TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
}

/** Ranking by the stars won this week, and the hero whose souls are the first prize. */
export class InstanceDFRank extends QF_Window<'FuBen/Com_rankDF'> {
  constructor() {
    super('FuBen/Com_rankDF');
    const list = this.view.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.drawRow);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    InstanceDFDJLogic.sendDianFengRank();
    this.showPrize();
    this.update();
    GameEventManager.onMsg(Proto.API.ProtoDianFeng_DianFengRankInfoReq, this, this.update);
    return true;
  }

  protected override onNewDay(): void {
    // Nothing is drawn here: the reply reaches `update` through the listener that `onDisplay` has
    // added.
    InstanceDFDJLogic.sendDianFengRank();
  }

  /** Shows the hero whose souls are the first prize, with his skills. */
  private showPrize(): void {
    const { view } = this;
    const hero = firstPrizeHero();
    const portrait = view.getChild('lod_spine');
    // Without a hero the portrait is cleared, so that one from an earlier display can't stay. The
    // name, quality and skills below fall back to empty values in the same way.
    if (hero) ComFunConfig.createHeroSpineAni(portrait, null, hero.id);
    else clearHeroPortrait(portrait);
    ComFunConfig.getzZICON(view.getChild('lod_quilty'), hero?.potential ?? 0);
    view.getChild('text_heroName').text = hero?.name ?? '';
    const skills = hero ? HeroData.getHeroFightingSkill(hero.id) : [];
    const list = view.getChild('lst_skill');
    list.itemRenderer = (i: number, slot: UiOf<'Common/slot_small'>) =>
      void ComSlot.setComSlot(slot, `${SKILL}:${skills[i]}:0`);
    // Set after the renderer, which reads the `skills` of this call. With the order reversed, the
    // list could draw with the renderer of an earlier display.
    list.numItems = skills.length;
  }

  /** Shows the ranking, and below it the player's own place with the prize for it. */
  private update(): void {
    const { view } = this;
    const { rankInfo: ranking, selfInfo } = InstanceDFDJLogic;
    view.getChild('lst_rank').numItems = ranking.length;
    const ownRow = view.getChild('com_rankMine');
    // Rank 0 means that the player has no place, or that `selfInfo` hasn't arrived yet. The row
    // then shows "--" and gets an empty reward text, as prizes are looked up from rank 1.
    const ownRank = selfInfo?.rank ?? 0;
    drawPlaceLook(ownRow.getChild('com_place'), { rank: ownRank, isOwnRow: true });
    ownRow.getChild('text_rank').text = ownRank ? String(ownRank) : '--';
    ownRow.setPage('c_rank', topRankPage(ownRank));
    ownRow.getChild('text_num').text = selfInfo?.starNum ? String(selfInfo.starNum) : '-';
    ownRow.getChild('text_playerName').text = LegionData.getLegName(CharData.charName);
    PlayerHeadFrameLogic.updateHead(ownRow.getChild('com_player'));
    fillRewards(ownRow.getChild('lst_item'), ownRank ? InstanceDFDJLogic.getRewardByIdX(ownRank) : '');
  }

  /** Draws a player in the ranking with his stars and his prize. A tap opens his profile. */
  private drawRow(index: number, row: UiOf<'FuBen/duel_rank'>): void {
    const { playuid, nameString, starNum, playerhead, factionID: legion } = InstanceDFDJLogic.rankInfo[index];
    // The order of `rankInfo` is the ranking itself: index 0 is rank 1 and gets the first prize.
    const rank = index + 1;
    drawPlaceLook(row.getChild('com_place'), { rank, isHeld: true, isOwn: playuid === CharData.playerUid });
    row.setPage('c_rank', topRankPage(rank));
    row.setPage('c_bg', index % 2);
    row.getChild('text_rank').text = String(rank);
    // A `factionID` of 0 means no legion, and the plain name is shown.
    row.getChild('text_playerName').text = legion ? LegionData.getLegName(nameString, legion) : nameString;
    row.getChild('text_num').text = String(starNum);
    PlayerHeadFrameLogic.showHeadOf(row.getChild('com_player'), `${playerhead}`);
    fillRewards(row.getChild('lst_item'), InstanceDFDJLogic.getRewardByIdX(rank));
    // The same row can be drawn again for another player. Without this, the earlier handlers would
    // stay and a tap would open their profiles too.
    row.offAll(this);
    row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: playuid }));
  }
}
