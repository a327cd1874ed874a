import { ComFunConfig } from '../../../core/ComFunConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Setting } from '../../../core/settings';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { CharData } from '../../../player/CharData';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { HeroDetailInfos } from '../detail/detailRecords';
import { HeroDetailPropSimple } from '../detail/HeroDetailPropSimple';
import { HeroDetailsProp } from '../detail/HeroDetailsProp';
import { HeroDtailsFate } from '../detail/HeroDtailsFate';
import { SoulSources } from '../detail/SoulSources';
import { DetailList } from './DetailList';
import type { Section } from './playerSections';
import type { HeroShareUIDetailInfo } from './playerDetails';
import { UnitKind } from './sections';

/** Number of the entry in the setting `HERO_SECTIONS` that has the title of the hero's fates. */
const FATES_ENTRY = 1;
/** Page of the controller `c_tab` that lists the details; the other one lists where to get the hero. */
const DETAILS_TAB = 0;
/** Number of the section that lists all attributes of the hero. */
const ATTRIBUTES_SECTION = 2;

/** Details of another player's hero, with everything that strengthens him. */
export class HeroShareUIDetaiInfol extends QF_Window<'Hero3/HeroInfoPopup'> {
  private readonly details = new DetailList(this.view.getChild('list_info'), Setting.HERO_SECTIONS);
  private readonly sources = new SoulSources(this.view, () => this.closeInterface());
  private readonly skills = new HeroDetailsProp();
  private readonly fates = new HeroDtailsFate();
  private readonly attributes = new HeroDetailPropSimple();

  constructor() {
    super('Hero3/HeroInfoPopup');
  }

  /** Opens the details: first the sections about the hero, then those about the player's bonuses for him. */
  override onDisplay(record: HeroShareUIDetailInfo): boolean {
    const { heroData } = record;
    const row = heroData && TemplateReader.getTemplateById(TemplateReader.HERO, heroData.defId);
    if (!row) return false;
    super.onDisplay(record);
    this.prepareSources(row.needSoul);
    this.setTitle({ strTitle: row.name });
    this.view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row.potential);
    ComFunConfig.createHeroSpineAni(this.view.getChild('lod_spine'), null, row.id);
    this.view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(num(heroData.power));
    // An activity lets players copy heroes of others: shows its button while it runs.
    this.offerCopy(record);
    const unit = { kind: UnitKind.HERO, phantoms: heroData.phantomBodyInfo, traits: row };
    this.details.show(this.heroSections(record, heroData), record, unit);
    return true;
  }

  /** The first sections, about the hero himself: his skills, fates and attributes. Only the fates have a title. */
  private heroSections(
    player: HeroShareUIDetailInfo,
    sentHero: NonNullable<HeroShareUIDetailInfo['heroData']>,
  ): Section[] {
    const isMax = false;
    const hero = HeroData.inst.getHeroData(sentHero, isMax, player.PropKey, player.InterPropKey);
    const attributes = new HeroDetailInfos(hero, ATTRIBUTES_SECTION, []);
    return [
      { page: this.skills, fill: () => this.skills.onDisplay(player) },
      { page: this.fates, fill: () => this.fates.onDisplay(player), entry: FATES_ENTRY },
      { page: this.attributes, fill: () => this.attributes.onDisplay(attributes) },
    ];
  }

  /** Changes back from the tab that lists where to get the hero's souls, and prepares this list for the hero. */
  private prepareSources(soulItem: number): void {
    this.sources.changeTAb();
    this.sources.needSoul = soulItem;
    this.view.setPage('c_tab', DETAILS_TAB);
  }

  /** Shows a button that copies this hero of another player, while the activity for copying heroes runs. */
  private offerCopy({ playerUid: uid, heroData: herosingleData }: HeroShareUIDetailInfo): void {
    const { ActivityLogic } = ManageBasis;
    const activity = ActivityLogic?.getDataByPanelID(PanelManageIdx.ACTIVITY_COPY_CARD);
    const isOtherPlayer = !!uid && uid !== CharData.playerUid;
    const button = this.view.getChild('btn_copy');
    button.visible = isOtherPlayer && !!activity && ActivityLogic.isStart(activity.activityId);
    button.offAll(this);
    button.onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_COPY_CARD, { type: 1, uid, herosingleData }));
  }

  override onHide(): void {
    super.onHide();
    this.sources.changeTAb();
  }
}
