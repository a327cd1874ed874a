import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount } from '../../../core/costs';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { GameLocalStorage } from '../../../core/GameLocalStorage';
import { guideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { TimeUtil } from '../../../core/TimeUtil';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { qualityStar, SkillList } from '../../heroes/rules';
import { showQualitySkills, showQualityValues } from '../shared/qualities';
import { Page } from '../../../ui/framework/Page';

const ASK_TEXT = 110246;

/** Pages of "c_max": whether the hero can rise to the next quality. */
enum Step {
  NEEDS_STARS,
  OPEN,
  HIGHEST,
}

/**
 * Page that raises the quality of a hero, such as from A to S, and with it his values and skills. Some qualities need a
 * certain star first. `setData` shows the present and the next quality. `onRaise` asks before it sends the request.
 */
export class HeroInfoUI_Qualityid extends Page<'Hero3/HeroInfoUI_Upgrade'> {
  private hero: HeroDataClass | undefined;

  constructor() {
    super('Hero3/HeroInfoUI_Upgrade');
    this.name = 'HeroInfoUI_Qualityid';
    const { view } = this;
    const openStarPage = () =>
      GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_ASCEND_STAR);
    view.getChild('btn_Plvup').onClick(this, openStarPage);
    view.getChild('btn_blue').onClick(this, this.onRaise);
  }

  /** Shows the hero's values and skills at his quality and, if there is one, at the next. */
  setData(hero: HeroDataClass): void {
    this.hero = hero;
    const { view } = this;
    const { id, potential: quality } = hero;
    const { step, starsNeeded } = nextQualityOf(hero);
    const nextQuality = step === Step.HIGHEST ? undefined : quality + 1;
    HeroData.getHeroNameCom(hero, view.getChild('com_heroname'));
    view.setPage('c_max', step);
    view.getChild('text_tips').text = TemplateReader.getLanguageById(Text.NEEDS_STAR, starsNeeded);
    ComFunConfig.getzZICON(view.getChild('lod_grade'), nextQuality ?? quality);
    showQualityValues(view.getChild('lst_prop'), id, quality, nextQuality);

    // Leaves out skills that the hero uses by exchange with another hero, because they do not depend on his quality.
    const ownSkillsAt = (shownQuality: number) => HeroData.getHeroAllSkill(id, shownQuality, false)[SkillList.BATTLE];
    showQualitySkills(view.getChild('lst_skill1'), hero, ownSkillsAt(quality));
    const isNextQuality = true;
    if (nextQuality !== undefined)
      showQualitySkills(view.getChild('lst_skill2'), hero, ownSkillsAt(nextQuality), isNextQuality);

    this.refreshItem();
    saveVisit(id);
  }

  /** Lists the costs of the next quality. Also called when the player's items have changed. */
  refreshItem(): void {
    if (!this.hero) return;
    const { step, costs } = nextQualityOf(this.hero);
    const list = this.view.getChild('lst_cost');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/quality_cost'>) => {
      const cost = costs[index];
      const [type, itemID] = cost.split(':').map(Number);
      ComSlot.createEx(row.getChild('com_slot'), { type, itemID, isClick: true });
      row.getChild('text_num2').text = ComFunConfig.frameAbridgeColorCurrAndNeed(
        CharData.getResValue(itemID),
        costCount(cost),
      );
    };
    list.numItems = step === Step.HIGHEST ? 0 : costs.length;
  }

  /** Asks whether to raise the quality for its costs, or shows where to get what the player lacks. */
  private onRaise(): void {
    const { hero } = this;
    if (!hero) return;
    const { step, costs } = nextQualityOf(hero);
    if (step !== Step.OPEN || !costs.length) return;
    const missingCost = costs.find((cost) => !canPay(cost));
    if (missingCost) {
      showSource(missingCost);
      return;
    }
    const { uid, potential } = hero;
    const nextQuality = potential + 1;
    // The number of a colour is higher by 1 than that of its quality.
    const nextGrade = [ResConfig.getTxtQulityColor(nextQuality + 1), ComFunConfig.zZTranslate(nextQuality)];
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      // The question closes when the hero's quality changes.
      about: () => hero.potential,
      content: TemplateReader.getLanguageById(ASK_TEXT, [...costs.flatMap(describeCost), ...nextGrade]),
      okHandler: Callback.of(null, () => HeroLogic.sendHeroUpgradeQuality(uid)),
    });
    guideDone();
  }
}

/** Whether a hero can rise to the next quality, the star that he needs for it, and its costs. */
function nextQualityOf({ id, potential, star }: HeroDataClass): { step: Step; starsNeeded: number; costs: string[] } {
  const starsNeeded = qualityStar(TemplateReader.getGameConfig(Setting.QUALITY_STARS), potential);
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
  // "cost,cost|cost,cost|…": the costs of each quality from the hero's first one on.
  const costsByQuality = (row?.qualityupcost ?? '').split('|');
  const costs = splitList(costsByQuality[potential - Number(row?.potential)]);
  if (potential >= HeroData.inst.getMaxQuality()) return { step: Step.HIGHEST, starsNeeded, costs };
  return { step: star < starsNeeded ? Step.NEEDS_STARS : Step.OPEN, starsNeeded, costs };
}

/** Colour, name and number of an item, as the question names them. */
function describeCost(cost: string): string[] {
  const item = TemplateReader.getTemplateById(TemplateReader.ITEM, Number(cost.split(':')[1]));
  return [
    ResConfig.getTxtQulityColor(Number(item?.quality)),
    item?.name ?? '',
    ComFunConfig.frameValue(costCount(cost)),
  ];
}

/** Saves when the player saw this page. Its red dot is then hidden for the rest of the day. */
function saveVisit(heroId: number): void {
  const visits = HeroData.m_mapQualityRedDot;
  visits.set(String(heroId), Math.floor(TimeUtil.curStimeStamp));
  // "hero:time,…"
  GameLocalStorage.setItem(
    SysGameConfig.GAME_STORAGE_HERO_QUALITY_RED_DOT,
    [...visits].map((visit) => visit.join(':')).join(','),
  );
  GameEventManager.event(GameEventType.HERO_UPDATA);
}
