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
const TIP = 2;
const TROOPS = 1;
const MAIN_ATTRIBUTES = 3;
/** Page numbers of the UI controller "c_tips": the player owns the shown hero, or not. */
const Mark = { owned: 0, missing: 2 };

/** Name, level, job and main attributes of the shown hero or troop type. */
export class HeroUI_Label extends Page<'Hero3/HeroInfoPart'> {
  private readonly share: ComSelectItem;
  private templeData!: Hero | ArmyClassData;
  private showType = 0;
  private heroTips: number[] = [];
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
    view.getChild('lst_goodAtList').setRenderer(this, this.drawTag);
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

  /** `showType` is 0 for a hero and 1 for a troop type. */
  setData(unit: Hero | ArmyClassData, showType = 0): void {
    this.templeData = unit;
    this.showType = showType;
    if (showType === TROOPS) this.showTroops(unit as ArmyClassData);
    else this.showHero(unit as Hero);
    const { view } = this;
    view.getChild('btn_share').visible =
      (unit as HeroDataClass).uid > 0 && FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_USE);
    view.getChild('text_lv').text = TemplateReader.getLanguageById(LEVELS_TEXT, [
      (unit as HeroDataClass).lv || 1,
      CharData.lv,
    ]);
    view.getChild('com_star').setPage('c_star', unit.star || 0);
    view.getChild('lst_goodAtList').numItems = this.heroTips.length;
    view.getChild('lst_prop').numItems = MAIN_ATTRIBUTES;
  }

  changeState(state: number): void {
    const missing = state === 0 && !HeroData.getHeroAttributes(this.templeData.id);
    this.view.setPage('c_tips', missing ? Mark.missing : state);
  }

  private showHero(hero: Hero): void {
    const secondJob = (hero as HeroDataClass).secondJob || 0;
    HeroData.getHeroNameCom(hero as HeroDataClass, this.view);
    this.showJob(hero.job, secondJob ? secondJobName(secondJob) : HeroData.getJobName(hero.job));
    this.heroTips = HeroData.getTip(hero.id);
    this.attributes = HeroData.getItProp(hero);
  }

  private showTroops(troop: ArmyClassData): void {
    CampData.inst.getHeroNameCom(troop, this.view);
    this.showJob(troop.job, HeroData.getJobName(troop.job));
    this.heroTips = [];
    this.attributes = troop.prop;
  }

  private showJob(job: number, name: string): void {
    const view = this.view.getChild('com_job');
    view.getChild('lod_job').url = HeroData.HERO_JOB[job - 1] ?? '';
    view.getChild('text_job').text = name;
  }

  private drawAttribute(index: number, row: UiOf<'Hero3/HeroInfoPart.lst_prop_item'>): void {
    const [key, name] = HeroData.getNewProp()[index];
    row.setPage('c_icon', index);
    row.setPage('c_line', index % 2 ? 0 : 1);
    row.getChild('text_name').text = TemplateReader.getLanguageById(name);
    row.getChild('text_prop').text = attributeValue(key, this.attributes[key]);
  }

  private drawTag(index: number, tag: UiOf<'Hero3/detail_tag'>): void {
    const id = this.heroTips[index];
    tag.getChild('title').text = HeroData.getTipName(id, 0);
    press(tag, this, (info: PointerInfo) => {
      info.stop();
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        str: HeroData.getTipName(id, 1),
        button: tag,
      });
    });
  }

  private showStory(): void {
    const str =
      this.showType === TROOPS
        ? (this.templeData as ArmyClassData).armyData.desc
        : TemplateReader.getTemplateById(TemplateReader.HERO, this.templeData.id)?.Desc;
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      str: str ?? '',
      titleLgID: STORY_TEXT,
      button: this.view.getChild('btn_detail'),
      SizeType: TIP,
    });
  }
}
