import { Text } from '../../core/texts';
import { ComFunConfig } from '../../core/ComFunConfig';
import { Family, shownFamily } from '../sides';
import { fitBackground, type Label } from '../elements/elementLabels';
import { LegionLogic } from '../../legion/LegionLogic';
import { ManResClass } from '../elements/ManResClass';
import { ManageBasis } from '../../core/ManageBasis';
import { ResouMapData } from '../ResouMapData';
import { TemplateReader } from '../../core/TemplateReader';
import { UiComponent } from '../../engine/ui/UiComponent';
import { sideOfArea } from '../plots/areaSide';

// What the label of a start area shows. `RMap_ResTeamUILayer` creates and places the label.

const NAME_MARGIN = 40;
const NAME_COLOUR = '#ffe7b0';
const FLOATS_BELOW = 30;
/** Pixels by which the name covers the round background of the flag. */
const FLAG_OVERLAP = 14;

/**
 * Shows the name and flag of the server or legion that has a start area. On the treasure map also the influence points
 * of the server. `influences`: the points last shown for each start area, by area id.
 */
export function BirthUpData({ up, under, under2 }: Label, area: ManResClass, influences: Map<number, number>): void {
  const side = sideOfArea(area);
  const name = up.getChild('text_alliancename');
  name.text = side.name;
  name.color = side.color ?? NAME_COLOUR;
  showInfluence(up, area.id, influences);
  under.getChild('img_influence').visible = up.getChild('text_influence').visible;

  const flag = under2.findChild('btn_icon') as UiComponent;
  const flagBackground = under2.getChild('img_icon');
  // A reused label may still show the flag of another area: hide that flag if this area has none.
  flag.visible = flagBackground.visible = !!side.flag;
  // The flag of a legion also shows whether the legion is the king's.
  LegionLogic.updateLeginFlag(flag, side.flag, false, side.legion ?? 0);

  const nameBackground = under.getChild('img_alliancename');
  fitBackground(nameBackground, name.textWidth + NAME_MARGIN);
  // The flag stands to the left of the name.
  flagBackground.x = nameBackground.x - flagBackground.width + FLAG_OVERLAP;
  flag.x = flagBackground.x + (flagBackground.width - flag.width * flag.scaleX) / 2;
}

/**
 * Shows the influence points of the server that has a start area, only on the treasure map. If the points have changed,
 * the difference floats up.
 */
function showInfluence(label: UiComponent, areaId: number, influences: Map<number, number>): void {
  const influence = label.getChild('text_influence');
  const isTreasureMap = shownFamily() === Family.TREASURE;
  if (!isTreasureMap) {
    influence.visible = false;
    return;
  }
  const server = ResouMapData.getServiceIDByAreaId(areaId);
  const points = ResouMapData.getServiceOccupiedForceValue(server);
  influence.text = TemplateReader.getLanguageById2(Text.INFLUENCE, ComFunConfig.frameValue2(points));
  influence.visible = server > 0;
  const change = points - (influences.get(areaId) ?? points);
  if (change) ManageBasis.TweenEffect.createResValueUpdate(change, influence.x, influence.y + FLOATS_BELOW, label);
  influences.set(areaId, points);
}
