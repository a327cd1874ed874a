import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { refreshQuestion } from '../../ui/widgets/refreshQuestion';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { showDuellist } from '../figures';
import { type Duel, opponentOf, ladderOf } from './duels';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HELP_TEXT = 9900136;
const REFRESH_COUNT_TEXT = 901048;
const MORE_BY_VIP_TEXT = 105386;
const DUELS_ARE_LOST_TEXT = 901034;
/** Value for `refreshQuestion` if the player loses nothing. */
const NOTHING_LOST = 0;
/** What the card of a duel shows. */
enum DuelStatus {
  OPEN,
  /** The hero has won today, so he cannot fight again. */
  WON,
  /** The player does not own the hero. */
  NOT_OWNED,
}

/**
 * Main window of the peak duels: the heroes who can fight today, each with his opponent. A tap on a duel opens its
 * levels (`openDetail`). The player can replace today's heroes (`refresh`), and claims one reward for all stars of the
 * day.
 */
export class InstanceDF extends QF_Dialog<'FuBen/InstanceDF'> {
  constructor() {
    super('FuBen/InstanceDF');
    const { view } = this;
    view.getChild('lst_DianFeng').setRenderer(this, this.drawDuel);
    view.getChild('btn_refresh').onClick(this, this.refresh);
    view.getChild('btn_reward').onClick(this, () => InstanceDFDJLogic.sendDianFengReward(true));
    view.getChild('btn_rank').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_RANK));
    view.getChild('text_cost').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  }

  /** Shows today's duels, and requests them and the daily reward again. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    InstanceDFDJLogic.sendDianFengGetInfo();
    InstanceDFDJLogic.sendDianFengReward();
    this.refreshShow();
    GameEventManager.on(GameEventType.INSTANCE_DFDJ_REDPOINT, this, this.refreshShow);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.closeAtEnd);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_DFDJ);
    return true;
  }

  protected override belongingsChanged(): void {
    this.refreshShow();
  }

  /** Requests the new day's reward; `ModeState` requests the duels. */
  protected override onNewDay(): void {
    InstanceDFDJLogic.sendDianFengReward();
  }

  /** Closes the window when the duels of the week have ended. */
  private closeAtEnd(): void {
    if (InstanceDFDJLogic.isOpen()) return;
    ManageBasis.PanelManage.closePopupsOver(this);
    this.closeInterfaceAndRestore();
    prompt(Text.DUELS_REST);
  }

  /** Redraws the duels and the button that replaces their heroes. */
  private refreshShow(): void {
    const { view } = this;
    const { costNum, GiftisHad: isRewardClaimed, rewardInfo } = InstanceDFDJLogic;
    view.getChild('lst_DianFeng').numItems = InstanceDFDJLogic.dFData.length;
    view.getChild('text_cost').title = costNum ? String(costNum) : TemplateReader.getLanguageById(Text.FREE);

    const refreshesLeft = InstanceDFDJLogic.DFLeftTime();
    view.setPage('c_vipTips', refreshesLeft <= 0);
    view.getChild('txt_vipTips').text = refreshNote();
    const button = view.getChild('btn_refresh');
    button.enabled = refreshesLeft > 0;
    button.title = TemplateReader.getLanguageById2(REFRESH_COUNT_TEXT, refreshesLeft, InstanceDFDJLogic.DFAllTime());

    // Each further duel raises the reward, so the red dot waits for the last one.
    const isRewardFinal = !InstanceDFDJLogic.ChanllgeTimeLeft();
    const isClaimable = rewardInfo.starTotalNum > 0 && !isRewardClaimed;
    view.getChild('btn_reward').showRedPoint(isClaimable && isRewardFinal);
  }

  /** Draws a hero who can fight today and his opponent. A tap opens the duel, or leads to a hero who is not owned. */
  private drawDuel(index: number, card: UiOf<'FuBen/InstanceDF.lst_DianFeng_item'>): void {
    const duel = InstanceDFDJLogic.dFData[index];
    const { heroId, maxLevel: nextLevel } = duel;
    const isOwned = !!HeroData.getHeroById(heroId);
    const status: DuelStatus = isOwned ? duel.state : DuelStatus.NOT_OWNED;
    card.name = `duel_${heroId}`;
    card.setPage('status', status);

    // Both duellists stand still after the duel. A hero who is not owned is grey and still.
    const { heroID: hero } = ladderOf(heroId)!;
    const { heroId: opponent } = opponentOf(duel, nextLevel);
    const moves = status !== DuelStatus.WON;
    const heroFigure = card.getChild('com_head_left').getChild('gra_hero');
    showDuellist(heroFigure, hero, moves && isOwned);
    heroFigure.grayed = !isOwned;
    showDuellist(card.getChild('com_head_right').getChild('gra_hero'), opponent, moves);
    card.getChild('text_name_left').text = heroName(hero);
    card.getChild('text_name_right').text = heroName(opponent);

    const levelNumber = InstanceDFDJLogic.getIdxById(heroId, nextLevel) + 1;
    card.getChild('text_level').text = TemplateReader.getLanguageById(Text.LEVEL_NUMBER) + levelNumber;
    card.offAll(this);
    if (status === DuelStatus.OPEN) card.onClick(this, this.openDetail, [duel]);
    else if (status === DuelStatus.NOT_OWNED) card.onClick(this, this.toHero, [duel]);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private openDetail(duel: Duel): void {
    openPanel(PanelManageIdx.INSTANCE_DFDETAIL, InstanceDFDJLogic.detailOf(duel));
  }

  /** Opens the hero's page if the player has enough souls (items) to recruit him, otherwise the sources of souls. */
  private toHero({ heroId }: Duel): void {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!hero) return;
    // The column `active` lists the number of souls for each quality, beginning with `AANDH_DEFUALT`.
    const starRow = TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star);
    const soulsByQuality = (starRow?.active ?? '').split(',');
    const neededSouls = Number(soulsByQuality[hero.potential - GameDataConfig.AANDH_DEFUALT]) || 0;
    if (BagData.inst.getItemNum(hero.needSoul) < neededSouls) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: hero.needSoul, demandNum: neededSouls });
      return;
    }
    this.closeInterface();
    openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: heroId });
  }

  /** Replaces today's heroes by others. Asks first if this costs gold, or if a duel would be lost. */
  private refresh(): void {
    const { costNum: price } = InstanceDFDJLogic;
    const replaceHeroes = () => InstanceDFDJLogic.sendGetDianFengReFresh();
    if (CharData.isShortOfGold(price)) return;
    const hasOpenDuel = InstanceDFDJLogic.ChanllgeTimeLeft();
    const loss = hasOpenDuel ? DUELS_ARE_LOST_TEXT : NOTHING_LOST;
    if (price || hasOpenDuel)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        // The question closes if the price changes.
        about: () => InstanceDFDJLogic.costNum,
        content: refreshQuestion(loss, price),
        okHandler: Callback.of(null, replaceHeroes),
      });
    else replaceHeroes();
  }
}

/** Says at which VIP level the player can replace his heroes more often. */
function refreshNote(): string {
  if (SysGameConfig.NOSHOWPAYFLAG) return '';
  const betterVipLevel = InstanceDFDJLogic.getNextAddLevel();
  return betterVipLevel === -1
    ? TemplateReader.getLanguageById(Text.NO_ATTEMPT_LEFT)
    : TemplateReader.getLanguageById2(MORE_BY_VIP_TEXT, betterVipLevel);
}
