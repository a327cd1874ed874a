import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { PointerInfo } from '../../../engine/Input';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Page } from '../../../ui/framework/Page';
import type { ComSelectItem } from '../../../ui/widgets/ComSelectItem';
import { ExplanationForm } from '../../../ui/widgets/DescriptionWindowData';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { shareButton } from '../../heroes/shareUnit';
import { attributeValue } from '../detail/attributeList';
import { secondJobName } from '../shared/jobs';
import { press } from '../shared/press';
import type { MissingHero } from './unitList';

type Hero = HeroDataClass | MissingHero;

const LEVELS_TEXT = 201215;
const STORY_TEXT = 9900101;
/** Argument of `getTipName` for the explanation instead of the name. */
const EXPLANATION = 1;
/** Value of `showType` for a troop type. Heroes have 0. */
const TROOPS = 1;
const MAIN_ATTRIBUTES = 3;
/** Page numbers of the UI controller "c_tips": the player owns the shown hero, or not. */
enum Mark {
  OWNED = 0,
  NOT_OWNED = 2,
}

/**
 * The part of the hero and troop window that names the shown unit, with its level, job and main attributes, and with
 * words for what a hero is good at. The window calls `setData` for each unit that it shows, then `changeState`.
 */
export class HeroUI_Label extends Page<'Hero3/HeroInfoPart'> {
  private readonly share: ComSelectItem;
  /** The shown unit. */
  private templeData!: Hero | ArmyClassData;
  /** 0 if the unit is a hero, 1 if it is a troop type. */
  private showType = 0;
  /** Attributes of the unit, by their keys. */
  private attributes: Record<string, number> = {};

  constructor() {
    super('Hero3/HeroInfoPart');
    const { view } = this;
    this.share = shareButton(view.getChild('btn_share'), () =>
      this.showType === TROOPS
        ? { troops: this.templeData as ArmyClassData }
        : { hero: this.templeData as HeroDataClass },
    );
    view.getChild('btn_detail').onClick(this, this.showStory);
    view.getChild('btn_prop').onClick(this, () => openPanel(PanelManageIdx.HEROPROPPOP, { prop: this.attributes }));
    view.getChild('lst_prop').setRenderer(this, this.drawAttribute);
  }

  /** Called when the window is shown. */
  ondisplay(): void {
    this.share.onDisplay();
  }

  /** Called when the window is hidden. */
  onhide(): void {
    this.share.onHide();
  }

  /** Shows a unit. Only owned units can be shared in the chat. `showType` is 0 for a hero and 1 for a troop type. */
  setData(unit: Hero | ArmyClassData, showType = 0): void {
    const { view } = this;
    this.templeData = unit;
    this.showType = showType;
    if (showType === TROOPS) this.showTroop(unit as ArmyClassData);
    else this.showHero(unit as Hero);
    view.getChild('lst_prop').numItems = MAIN_ATTRIBUTES;

    // A hero whom the player does not own has no uid and no level.
    const { uid = 0, lv: level, star } = unit as Partial<HeroDataClass>;
    const isOwned = uid > 0;
    view.getChild('btn_share').visible = isOwned && FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_USE);
    // No unit can exceed the player's level.
    view.getChild('text_lv').text = TemplateReader.getLanguageById(LEVELS_TEXT, [level || 1, CharData.lv]);
    view.getChild('com_star').setPage('c_star', star || 0);
  }

  private showTroop(troop: ArmyClassData): void {
    CampData.inst.getHeroNameCom(troop, this.view);
    this.showJob(troop.job, HeroData.getJobName(troop.job));
    this.showTags([]);
    this.attributes = troop.prop;
  }

  private showHero(hero: Hero): void {
    const { secondJob = 0 } = hero as Partial<HeroDataClass>;
    HeroData.getHeroNameCom(hero as HeroDataClass, this.view);
    this.showJob(hero.job, secondJob ? secondJobName(secondJob) : HeroData.getJobName(hero.job));
    this.showTags(HeroData.getTip(hero.id));
    this.attributes = HeroData.getItProp(hero);
  }

  /** Marks a hero whom the player does not own. `state` is 0 for a hero and 1 for a troop type. */
  changeState(state: number): void {
    const isMissingHero = state !== TROOPS && !HeroData.getHeroAttributes(this.templeData.id);
    this.view.setPage('c_tips', isMissingHero ? Mark.NOT_OWNED : state);
  }

  private showJob(job: number, name: string): void {
    const view = this.view.getChild('com_job');
    view.getChild('lod_job').url = HeroData.HERO_JOB[job - 1] ?? '';
    view.getChild('text_job').text = name;
  }

  private drawAttribute(index: number, row: UiOf<'Hero3/HeroInfoPart.lst_prop_item'>): void {
    const [key, name] = HeroData.getNewProp()[index];
    row.setPage('c_icon', index);
    const hasDarkGround = index % 2 === 0;
    row.setPage('c_line', hasDarkGround);
    row.getChild('text_name').text = TemplateReader.getLanguageById(name);
    row.getChild('text_prop').text = attributeValue(key, this.attributes[key]);
  }

  /** Lists the words for what a hero is good at. A tap on a word explains it. */
  private showTags(heroTips: readonly number[]): void {
    const list = this.view.getChild('lst_goodAtList');
    list.itemRenderer = (index: number, tag: UiOf<'Hero3/detail_tag'>) => {
      tag.getChild('title').text = HeroData.getTipName(heroTips[index]);
      press(tag, this, (info: PointerInfo) => {
        info.stop();
        openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
          str: HeroData.getTipName(heroTips[index], EXPLANATION),
          button: tag,
        });
      });
    };
    list.numItems = heroTips.length;
  }

  /** Opens the description of the hero or the troops. */
  private showStory(): void {
    const story =
      this.showType === TROOPS
        ? (this.templeData as ArmyClassData).armyData.desc
        : TemplateReader.getTemplateById(TemplateReader.HERO, this.templeData.id)?.Desc;
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      str: story ?? '',
      titleLgID: STORY_TEXT,
      button: this.view.getChild('btn_detail'),
      SizeType: ExplanationForm.TIP,
    });
  }
}
