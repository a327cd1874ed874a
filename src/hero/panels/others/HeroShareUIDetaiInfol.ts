import { ComFunConfig } from '../../../core/ComFunConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Setting } from '../../../core/settings';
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
import type { HeroShareUIDetailInfo } from './playerDetails';

const FATES = 1;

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

  override onDisplay(record: HeroShareUIDetailInfo): boolean {
    const { heroData, PropKey, InterPropKey } = record;
    const row = heroData && TemplateReader.getTemplateById(TemplateReader.HERO, heroData.defId);
    if (!row) return false;
    super.onDisplay(record);
    this.sources.changeTAb();
    this.sources.needSoul = row.needSoul;
    this.view.setPage('c_tab', 0);
    this.setTitle({ strTitle: row.name });
    ComFunConfig.createHeroSpineAni(this.view.getChild('lod_spine'), null, row.id);
    this.view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(num(heroData.power));
    this.offerCopy(record);
    const shown = HeroData.inst.getHeroData(heroData, false, PropKey, InterPropKey);
    this.details.show(
      [
        { page: this.skills, fill: () => this.skills.onDisplay(record) },
        { page: this.fates, entry: FATES, fill: () => this.fates.onDisplay(record) },
        { page: this.attributes, fill: () => this.attributes.onDisplay(new HeroDetailInfos(shown, 2, [])) },
      ],
      record,
      heroData.phantomBodyInfo,
      1,
      row,
    );
    return true;
  }

  /** Shows a button that copies this hero of another player, while the activity for copying heroes runs. */
  private offerCopy({ playerUid: uid, heroData: herosingleData }: HeroShareUIDetailInfo): void {
    const { ActivityLogic } = ManageBasis;
    const copies = ActivityLogic?.getDataByPanelID(PanelManageIdx.ACTIVITY_COPY_CARD);
    const button = this.view.getChild('btn_copy');
    button.visible = !!uid && uid !== CharData.playerUid && !!copies && ActivityLogic.isStart(copies.activityId);
    button.offAll(this);
    button.onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_COPY_CARD, { type: 1, uid, herosingleData }));
  }

  override onHide(): void {
    super.onHide();
    this.sources.changeTAb();
  }
}
