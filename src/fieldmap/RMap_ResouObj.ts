/*
 * Draws the picture of one resource element and keeps its label up to date. `fill` sets what
 * depends on the element's template: image, offset and scale. It ends by calling `posUpData` with
 * the current time, which sets what changes as time passes: opening state, countdown, gathering
 * time and progress bar. Both read the element from `resState`, and `posUpData` also looks up the
 * march at its cell.
 */
import { Text } from '../core/texts';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { PalaceData } from '../court/PalaceData';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import { cellOfText } from './grid';
import { showDrops } from './drops';
import { MarchStatus } from './MarchingClass';
import { ResTeamUIType } from './RMap_ResTeamUILayer';
import { RMap_ObjBasis } from './RMap_ObjBasis';
import { ResouMapData } from './ResouMapData';
import { ElementType } from './rules';

const GRAIL_OPEN_TEXT = Text.OPEN_NOW;
const GRAIL_OPENS_IN_TEXT = Text.OPENS_IN;

/** Picture of a farm, mine or treasure. */
export class RMap_ResouObj extends RMap_ObjBasis {
  protected readonly kind = ResTeamUIType.Resource;
  private readonly view = UiPackage.createComponent('Resource/ResourceObj')!;

  constructor() {
    super();
    this.view.setPivot(0.5, 0.5, true);
    this.addChild(this.view);
  }

  protected fill(): void {
    const { ResTM, receivePlayerUids } = this.resState;
    const isOpened = ResTM?.type === ElementType.RUIN && receivePlayerUids.includes(CharData.playerUid);
    const picture = this.view.getChild('lod_res');
    // A ruin whose receivers include the player gets the image name with `_1` appended.
    picture.url = ResTM?.pic ? ResConfig.getResouResTe(ResTM.pic + (isOpened ? '_1' : '')) : '';
    const offset = cellOfText(ResTM?.pointXY ?? '');
    // `zoom` is a percentage: 150 gives a scale of 1.5. A missing or zero value counts as 100, so
    // the picture never shrinks to nothing.
    const size = (ResTM?.zoom || 100) / 100;
    this.view.setXY(offset.x, offset.y);
    this.view.setScale(size, size);
    this.posUpData(CharData.time);
  }

  /** Shows whether a march is gathering the resource, and the remaining time. */
  posUpData(now: number): void {
    const { ResTM, wildMonsterRefreshTime: opens, point } = this.resState;
    // Without a label, the picture's transparency and page stay as they are too.
    if (!this.label) return;
    const { up, under } = this.label;
    const march = ResouMapData.getMarchingStation2(point.x, point.y);
    this.setController('c_mine', march?.IsMy() ? 1 : 0);
    const isGrail = ResTM?.type === ElementType.WAR_GRAIL;
    const isAnnounced =
      ResTM?.type === ElementType.KINGS_TREASURE &&
      PalaceData.inst.TreasureState(this.resState.TreasureType, now, true) === 1;
    this.view.alpha = isAnnounced ? 0.6 : 1;
    this.view.setPage('c_ani', isGrail && opens && now >= opens ? 1 : 0);
    up.getChild('text_time').text = isGrail ? grailText(opens, now) : '';
    showDrops(this.label, this.resState);
    const isGathered = march?.status === MarchStatus.COLLECTS;
    this.setController('c_area', isGathered ? (ResTM?.type === ElementType.KINGS_TREASURE ? 3 : 2) : 0);
    if (!isGathered) return;
    // With `changeTime` 1000, `estimateTime` 1600 and `now` 1450, 150 seconds remain and the bar
    // stands at 450 of 600. Past 1600 the clamp keeps the bar full.
    const remainingSeconds = Math.max(0, march.estimateTime - now);
    const totalSeconds = march.estimateTime - march.changeTime;
    up.getChild('text_gettime').text = TimeUtil.numberToTime(remainingSeconds);
    Object.assign(under.getChild('Bar_Get'), { max: totalSeconds, value: totalSeconds - remainingSeconds });
  }
}

function grailText(opens: number, now: number): string {
  // Zero must be tested first, because any later time would also pass the `now >= opens` check.
  if (!opens) return TemplateReader.getLanguageById(Text.GRAIL_TAKEN);
  if (now >= opens) return TemplateReader.getLanguageById(GRAIL_OPEN_TEXT);
  return TemplateReader.getLanguageById2(GRAIL_OPENS_IN_TEXT, TimeUtil.numberToTime1(opens - now));
}
