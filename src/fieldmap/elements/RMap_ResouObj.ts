import { Text } from '../../core/texts';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { TreasureStage } from '../../court/BaseTreasureClass';
import { PalaceData } from '../../court/PalaceData';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { cellOfText } from '../grid';
import { showDrops } from './drops';
import { MarchingClass } from '../marches/MarchingClass';
import { ResTeamUIType } from '../RMap_ResTeamUILayer';
import { RMap_ObjBasis } from '../RMap_ObjBasis';
import { ResouMapData } from '../ResouMapData';
import { ElementType, MarchStatus } from '../rules';
import type { Label } from './elementLabels';

const GRAIL_OPEN_TEXT = Text.OPEN_NOW;
const GRAIL_OPENS_IN_TEXT = Text.OPENS_IN;

/** Opacity of a treasure that was announced but has not opened yet. */
const ANNOUNCED_OPACITY = 0.6;

/** Pages of the controller `c_area` in the labels of resources. */
enum GatheringPage {
  NONE = 0,
  RESOURCE = 2,
  TREASURE = 3,
}

/** Picture of a farm, mine or treasure. */
export class RMap_ResouObj extends RMap_ObjBasis {
  protected readonly kind = ResTeamUIType.Resource;
  private readonly view = UiPackage.createComponent('Resource/ResourceObj')!;

  constructor() {
    super();
    this.view.setPivot(0.5, 0.5, true);
    this.addChild(this.view);
  }

  /** Draws the picture from the table. A ruin that the player has searched already looks different. */
  protected fill(): void {
    const { ResTM, receivePlayerUids } = this.resState;
    const isSearched = ResTM?.type === ElementType.RUIN && receivePlayerUids.includes(CharData.playerUid);
    const picture = this.view.getChild('lod_res');
    picture.url = ResTM?.pic ? ResConfig.getResouResTe(ResTM.pic + (isSearched ? '_1' : '')) : '';
    const offset = cellOfText(ResTM?.pointXY ?? '');
    const size = (ResTM?.zoom || 100) / 100;
    this.view.setXY(offset.x, offset.y);
    this.view.setScale(size, size);
    // Shows what depends on the time, such as the progress of a march that gathers here.
    this.posUpData(CharData.time);
  }

  /** Shows what depends on the time: whether a treasure or the grail is open, and how long a march still gathers. */
  posUpData(now: number): void {
    if (!this.label) return;
    this.view.alpha = this.isAnnouncedTreasure(now) ? ANNOUNCED_OPACITY : 1;
    this.showGrail(this.label, now);
    showDrops(this.label, this.resState);
    const { x, y } = this.resState.point;
    this.showMarch(ResouMapData.getMarchingStation2(x, y), now);
  }

  private get isTreasure(): boolean {
    return this.resState.ResTM?.type === ElementType.KINGS_TREASURE;
  }

  /** Whether this is a treasure that marches cannot gather yet. */
  private isAnnouncedTreasure(now: number): boolean {
    const acrossServers = true;
    const stage = () => PalaceData.inst.TreasureState(this.resState.TreasureType, now, acrossServers);
    return this.isTreasure && stage() === TreasureStage.ANNOUNCED;
  }

  /** Shows whether the grail of the king war is open, and when it opens. Other elements have no such text. */
  private showGrail({ up }: Label, now: number): void {
    const { ResTM, wildMonsterRefreshTime: opensAt } = this.resState;
    const isGrail = ResTM?.type === ElementType.WAR_GRAIL;
    const isOpenGrail = isGrail && opensAt > 0 && now >= opensAt;
    this.view.setPage('c_ani', isOpenGrail);
    up.getChild('text_time').text = isGrail ? grailText(opensAt, now) : '';
  }

  /** Shows whether the march on this cell belongs to the player, and how long it still gathers. */
  private showMarch(march: MarchingClass | null, now: number): void {
    this.setController('c_mine', !!march?.IsMy());
    const isGathering = march?.status === MarchStatus.COLLECTS;
    const gatheringPage = this.isTreasure ? GatheringPage.TREASURE : GatheringPage.RESOURCE;
    this.setController('c_area', isGathering ? gatheringPage : GatheringPage.NONE);
    if (isGathering) this.showProgress(this.label!, march, now);
  }

  private showProgress({ up, under }: Label, march: MarchingClass, now: number): void {
    const remainingSeconds = Math.max(0, march.estimateTime - now);
    const totalSeconds = march.estimateTime - march.changeTime;
    up.getChild('text_gettime').text = TimeUtil.numberToTime(remainingSeconds);
    Object.assign(under.getChild('Bar_Get'), { max: totalSeconds, value: totalSeconds - remainingSeconds });
  }
}

/** When the grail of the king war can be taken. `opensAt` is 0 after a march has taken it. */
function grailText(opensAt: number, now: number): string {
  if (!opensAt) return TemplateReader.getLanguageById(Text.GRAIL_TAKEN);
  if (now >= opensAt) return TemplateReader.getLanguageById(GRAIL_OPEN_TEXT);
  return TemplateReader.getLanguageById2(GRAIL_OPENS_IN_TEXT, TimeUtil.numberToTime1(opensAt - now));
}
