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
import { qualityStar } from '../../heroes/rules';
import { showQualitySkills, showQualityValues } from '../shared/qualities';
import { Page } from '../../../ui/framework/Page';

const ASK_TEXT = 110246;

enum Step {
  stars,
  open,
  highest,
}

/** Raises the quality of a hero, and with it his values and skills. */
export class HeroInfoUI_Qualityid extends Page<'Hero3/HeroInfoUI_Upgrade'> {
  private hero: HeroDataClass | undefined;

  constructor() {
    super('Hero3/HeroInfoUI_Upgrade');
    this.name = 'HeroInfoUI_Qualityid';
    const { view } = this;
    view
      .getChild('btn_Plvup')
      .onClick(this, () =>
        GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_ASCEND_STAR),
      );
    view.getChild('btn_blue').onClick(this, this.onRaise);
    view.getChild('lst_cost').setRenderer(this, this.drawCost);
  }

  setData(hero: HeroDataClass): void {
    this.hero = hero;
    this.saveVisit(hero.id);
    const { view, step } = this;
    const { id, potential } = hero;
    const atTop = step === Step.highest;
    HeroData.getHeroNameCom(hero, view.getChild('com_heroname'));
    view.setPage('c_max', step);
    view.getChild('text_tips').text = TemplateReader.getLanguageById(Text.NEEDS_STAR, this.starsNeeded);
    ComFunConfig.getzZICON(view.getChild('lod_grade'), atTop ? potential : potential + 1);
    showQualityValues(view.getChild('lst_prop'), id, potential, atTop ? undefined : potential + 1);
    // Leaves out skills that the hero uses by exchange with another hero, because they do not depend on his quality.
    const skillsAt = (quality: number) => HeroData.getHeroAllSkill(id, quality, false)[1];
    showQualitySkills(view.getChild('lst_skill1'), hero, skillsAt(potential));
    if (!atTop) showQualitySkills(view.getChild('lst_skill2'), hero, skillsAt(potential + 1), true);
    this.refreshItem();
  }

  /** Saves when the player saw this page. Its red dot is then hidden for the rest of the day. */
  private saveVisit(heroId: number): void {
    const seen = HeroData.m_mapQualityRedDot;
    seen.set(String(heroId), Math.floor(TimeUtil.curStimeStamp));
    GameLocalStorage.setItem(
      SysGameConfig.GAME_STORAGE_HERO_QUALITY_RED_DOT,
      [...seen].map((entry) => entry.join(':')).join(','),
    );
    GameEventManager.event(GameEventType.HERO_UPDATA);
  }

  private get starsNeeded(): number {
    return qualityStar(TemplateReader.getGameConfig(Setting.QUALITY_STARS), this.hero!.potential);
  }

  private get step(): Step {
    const { potential, star } = this.hero!;
    if (potential >= HeroData.inst.getMaxQuality()) return Step.highest;
    return star < this.starsNeeded ? Step.stars : Step.open;
  }

  /** Costs of the next quality. */
  private get costs(): string[] {
    const { id, potential } = this.hero!;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    return splitList((row?.qualityupcost ?? '').split('|')[potential - Number(row?.potential)]);
  }

  refreshItem(): void {
    if (this.hero) this.view.getChild('lst_cost').numItems = this.step === Step.highest ? 0 : this.costs.length;
  }

  private drawCost(index: number, row: UiOf<'Hero3/quality_cost'>): void {
    const [type, itemID] = this.costs[index].split(':').map(Number);
    ComSlot.createEx(row.getChild('com_slot'), { type, itemID, isClick: true });
    row.getChild('text_num2').text = ComFunConfig.frameAbridgeColorCurrAndNeed(
      CharData.getResValue(itemID),
      costCount(this.costs[index]),
    );
  }

  private onRaise(): void {
    const { hero, costs } = this;
    if (!hero || this.step !== Step.open || !costs.length) return;
    const missing = costs.find((cost) => !canPay(cost));
    if (missing) {
      showSource(missing);
      return;
    }
    const things = costs.flatMap((cost) => {
      const row = TemplateReader.getTemplateById(TemplateReader.ITEM, Number(cost.split(':')[1]));
      return [
        ResConfig.getTxtQulityColor(Number(row?.quality)),
        row?.name ?? '',
        ComFunConfig.frameValue(costCount(cost)),
      ];
    });
    const { uid, potential } = hero;
    const grade = [ResConfig.getTxtQulityColor(potential + 2), ComFunConfig.zZTranslate(potential + 1)];
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      about: () => hero.potential,
      content: TemplateReader.getLanguageById(ASK_TEXT, [...things, ...grade]),
      okHandler: Callback.of(null, () => HeroLogic.sendHeroUpgradeQuality(uid)),
    });
    guideDone();
  }
}
