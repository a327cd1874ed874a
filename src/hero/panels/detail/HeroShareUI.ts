import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { num } from '../../../core/num';
import { splitList } from '../../../core/splitList';
import { Setting } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroDetailInfos, type HeroShareUIData } from './detailRecords';
import { HeroDetailPropSimple } from './HeroDetailPropSimple';
import { HeroDetailsProp } from './HeroDetailsProp';
import { HeroDtailsFate } from './HeroDtailsFate';
import { SoulOffers } from './SoulOffers';
import { SoulSources } from './SoulSources';

/** Fixed power that is shown for heroes whom the player does not own, because their real power is unknown. */
const UNKNOWN_POWER = 2222;

enum Section {
  skills,
  fates,
  attributes,
}

/**
 * Details of one hero: skills, bonds, attributes, and where to get his souls. An activity can also sell his souls here.
 */
export class HeroShareUI extends QF_Window<'Hero3/HeroViewInfoPopup'> {
  private readonly sections = splitList(TemplateReader.getGameConfig(Setting.HERO_SECTIONS));
  private readonly offers = new SoulOffers(this.view);
  private readonly parts = new Map<Section, HeroDetailsProp | HeroDtailsFate | HeroDetailPropSimple>();
  private readonly sources = new SoulSources(this.view, () => this.closeInterface());
  private record!: HeroShareUIData;
  /** The player's own hero if he is the one that is shown; else null. */
  private ownHero: HeroDataClass | null = null;
  private palyerLv = 0;

  constructor() {
    super('Hero3/HeroViewInfoPopup');
    const { view } = this;
    view.getChild('list_info').setRenderer(this, this.drawSection);
  }

  override onDisplay(record: HeroShareUIData): boolean {
    const heroID = Number(record.shareType ? record.id : record.heroData?.defId);
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroID);
    if (!row) return false;
    super.onDisplay(record);
    this.sources.changeTAb();
    this.record = record;
    const { view } = this;
    const { heroData, isMax, shareType } = record;
    this.ownHero = shareType && !isMax ? HeroData.getHeroAttributes(heroID) : null;
    const { ownHero } = this;
    this.palyerLv = shareType ? CharData.lv : record.playerlv;
    this.sources.needSoul = (ownHero ?? row).needSoul;
    view.getChild('com_power').visible = !isMax;
    view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(
      shareType ? (ownHero?.strength ?? UNKNOWN_POWER) : num(heroData!.power),
    );
    this.setTitle({ strTitle: row.name });
    for (const controller of ['c_tab', 'state', 'c_show'] as const) view.setPage(controller, 0);
    this.offers.show(record);
    // While the window sells souls, it has less room for the animated hero: create him after `offers.show` has set the
    // size.
    ComFunConfig.createHeroSpineAni(view.getChild('lod_spine'), null, heroID);
    const list = view.getChild('list_info');
    list.numItems = 3;
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.drawOffers);
    return true;
  }

  protected override belongingsChanged(): void {
    this.drawOffers();
  }

  override onHide(): void {
    super.onHide();
    this.sources.changeTAb();
  }

  private drawOffers(): void {
    this.offers.draw();
  }

  private drawSection(index: Section, row: UiComponent): void {
    const { record } = this;
    const [, functionId, title] = (this.sections[0] ?? '').split(':').map(Number);
    row.visible = index !== Section.fates || FunctionManage.inst.getOpenLV(functionId) <= this.palyerLv;
    if (!row.visible) {
      row.height = 0;
      return;
    }
    const part = this.part(index);
    part.onHide();
    row.addChild(part);
    part.setXY(0, 0);
    if (part instanceof HeroDtailsFate)
      part.m_comBase.getChild('text_title').text = TemplateReader.getLanguageById(title as TextId);
    if (part instanceof HeroDetailPropSimple) part.onDisplay(this.attributes());
    else part.onDisplay(record);
    row.setSize(part.view.width, part.view.height);
  }

  private part(index: Section): HeroDetailsProp | HeroDtailsFate | HeroDetailPropSimple {
    let part = this.parts.get(index);
    if (!part) {
      part =
        index === Section.skills
          ? new HeroDetailsProp()
          : index === Section.fates
            ? new HeroDtailsFate()
            : new HeroDetailPropSimple();
      this.parts.set(index, part);
    }
    return part;
  }

  private attributes(): HeroDetailInfos {
    const { shareType, isMax, id, heroData = null, PropKey = null, InterPropKey = null } = this.record;
    const shown =
      this.ownHero ?? HeroData.inst.getHeroDataByType(shareType, isMax, id, heroData, PropKey, InterPropKey);
    return new HeroDetailInfos(shown, Section.attributes, this.sections);
  }
}
