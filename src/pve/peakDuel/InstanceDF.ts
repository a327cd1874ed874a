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
import { type Duel, InstanceDFDJLogic, opponentOf } from './InstanceDFDJLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HELP_TEXT = 9900136;
const REFRESH_COUNT_TEXT = 901048;
const MORE_BY_VIP_TEXT = 105386;
const DUELS_ARE_LOST_TEXT = 901034;
const OPEN = 0;
const FOUGHT = 1;
const NOT_OWNED = 2;

/** Main window of the peak duels: the heroes who can fight today, each with his opponent. */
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

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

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

  private refreshShow(): void {
    const { view } = this;
    const { costNum, GiftisHad, rewardInfo } = InstanceDFDJLogic;
    const refreshesLeft = InstanceDFDJLogic.DFLeftTime();
    view.getChild('lst_DianFeng').numItems = InstanceDFDJLogic.dFData.length;
    view.getChild('text_cost').title = costNum ? String(costNum) : TemplateReader.getLanguageById(Text.FREE);
    view.setPage('c_vipTips', refreshesLeft > 0 ? 0 : 1);
    const button = view.getChild('btn_refresh');
    button.enabled = refreshesLeft > 0;
    button.title = TemplateReader.getLanguageById2(REFRESH_COUNT_TEXT, refreshesLeft, InstanceDFDJLogic.DFAllTime());
    const next = InstanceDFDJLogic.getNextAddLevel();
    view.getChild('txt_vipTips').text = SysGameConfig.NOSHOWPAYFLAG
      ? ''
      : next === -1
        ? TemplateReader.getLanguageById(Text.NO_ATTEMPT_LEFT)
        : TemplateReader.getLanguageById2(MORE_BY_VIP_TEXT, next);
    view
      .getChild('btn_reward')
      .showRedPoint(rewardInfo.starTotalNum > 0 && !GiftisHad && !InstanceDFDJLogic.ChanllgeTimeLeft());
  }

  private drawDuel(index: number, card: UiOf<'FuBen/InstanceDF.lst_DianFeng_item'>): void {
    const duel = InstanceDFDJLogic.dFData[index];
    const ladder = TemplateReader.getTemplateById(TemplateReader.FB_DIANFENG, duel.heroId);
    card.visible = !!ladder;
    if (!ladder) return;
    const { heroId: enemy } = opponentOf(duel, duel.maxLevel);
    const isOwned = !!HeroData.getHeroById(duel.heroId);
    const status = isOwned ? duel.state : NOT_OWNED;
    card.name = `duel_${duel.heroId}`;
    card.setPage('status', status);
    const ownFigure = card.getChild('com_head_left').getChild('gra_hero');
    const moves = status !== FOUGHT;
    showDuellist(ownFigure, ladder.heroID, moves);
    ownFigure.grayed = !isOwned;
    showDuellist(card.getChild('com_head_right').getChild('gra_hero'), enemy, moves);
    card.getChild('text_name_left').text = heroName(ladder.heroID);
    card.getChild('text_name_right').text = heroName(enemy);
    card.getChild('text_level').text =
      TemplateReader.getLanguageById(Text.LEVEL_NUMBER) +
      (InstanceDFDJLogic.getIdxById(duel.heroId, duel.maxLevel) + 1);
    card.offAll(this);
    if (status === OPEN) card.onClick(this, this.openDetail, [duel]);
    else if (status === NOT_OWNED) card.onClick(this, this.toHero, [duel]);
  }

  private openDetail(duel: Duel): void {
    openPanel(PanelManageIdx.INSTANCE_DFDETAIL, InstanceDFDJLogic.detailOf(duel));
  }

  /** Opens the hero's page if the player has enough souls to recruit him, otherwise the sources of these souls. */
  private toHero({ heroId }: Duel): void {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!hero) return;
    const star = TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star);
    const needed = Number((star?.active ?? '').split(',')[hero.potential - GameDataConfig.AANDH_DEFUALT]) || 0;
    if (BagData.inst.getItemNum(hero.needSoul) < needed) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: hero.needSoul, demandNum: needed });
      return;
    }
    this.closeInterface();
    openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: heroId });
  }

  private refresh(): void {
    const { costNum } = InstanceDFDJLogic;
    const send = () => InstanceDFDJLogic.sendGetDianFengReFresh();
    if (CharData.isShortOfGold(costNum)) return;
    const isAnyLost = InstanceDFDJLogic.ChanllgeTimeLeft();
    if (costNum || isAnyLost)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        about: () => InstanceDFDJLogic.costNum,
        content: refreshQuestion(isAnyLost ? DUELS_ARE_LOST_TEXT : 0, costNum),
        okHandler: Callback.of(null, send),
      });
    else send();
  }
}
