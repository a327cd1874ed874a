import { showTroop } from '../../activity/showTroop';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { gradeColor } from '../gradeColor';
import { HeroFigure } from '../HeroFigure';

/** Number of digits in the id of a troop type. Ids of heroes have four. */
const TROOP_DIGITS = 3;
const FIGURE_SCALE = 0.5;

/** Area beside the wheel that shows the hero or troop type whose souls are the main prize. */
export class FeaturedUnit {
  private m_nTargetID = 0;
  private m_nTargetType: number = GameDataConfig.COST_TYPE_HERO;
  private readonly figure: HeroFigure;

  constructor(private readonly area: UiOf<'RecruitLimitedTime/RecruitLimitedTime.btn_hero'>) {
    this.figure = new HeroFigure(area.getChild('lod_icon'), (figure) => figure.scale.set(FIGURE_SCALE));
    area.onClick(this, this.showDetails);
  }

  get isTroop(): boolean {
    return this.m_nTargetType === GameDataConfig.COST_TYPE_ARMY;
  }

  /** Shows the owner of the item `soul`, or nobody if there is no such item. */
  showOwnerOf(soul: string | undefined): void {
    // The column `data` of a soul begins with the id of its owner.
    const [owner = ''] = TemplateReader.getTemplateById(TemplateReader.ITEM, soul)?.data.split(':') ?? [];
    const isTroop = owner.length === TROOP_DIGITS;
    this.m_nTargetType = isTroop ? GameDataConfig.COST_TYPE_ARMY : GameDataConfig.COST_TYPE_HERO;
    this.m_nTargetID = Number(owner) || 0;
    this.showTexts();
    this.showPicture();
  }

  /** Shows the name, the grade and a description of the hero or troop type. */
  private showTexts(): void {
    const { area, isTroop } = this;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, this.m_nTargetID);
    const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, this.m_nTargetID);
    const grade = (isTroop ? troop?.quality : hero?.potential) ?? 0;
    area.getChild('text_name').text = (isTroop ? troop : hero)?.name ?? '';
    area.getChild('text_name').color = gradeColor(grade);
    area.getChild('text_story').text = (isTroop ? troop?.desc : hero?.Desc) ?? '';
    // The picture of the grade.
    ComFunConfig.getzZICON(area.getChild('log_bg2'), grade);
  }

  /** Shows the picture of the troop type or, when it is loaded, the animated figure of the hero. */
  showPicture(): void {
    const { isTroop, m_nTargetID: id } = this;
    this.area.getChild('lod_army').url = isTroop ? ResConfig.getArmyBustUrl(id) : '';
    this.figure.show(isTroop ? 0 : id);
  }

  removeFigure(): void {
    this.figure.remove();
  }

  /** Opens the page of the hero or, for a troop type that the player does not have, its preview. */
  private showDetails(): void {
    const id = this.m_nTargetID;
    if (!id) return;
    if (this.isTroop) showTroop(id);
    else openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: id });
  }
}
