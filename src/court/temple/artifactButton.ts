import { thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ARTIFACTS } from '../artifactRules';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';

/** Pages of the controller `c_state`. Artifacts are unlocked one after the other by the player's level. */
enum State {
  NEXT,
  OPEN,
  LOCKED,
}

/** Draws an artifact: the level of its skill, or from which level of the player on it is unlocked. */
export function drawArtifact(button: UiOf<'Temple/artifact'>, position: number): void {
  const id = ARTIFACTS[position];
  const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);
  if (!row) return;
  button.getChild('lod_godWeapon').url = ResConfig.getIconTempleWeaponUrl(id);
  button.setPage('c_type', row.country);
  button.setPage('c_state', stateOf(position));
  button.getChild('text_name').text = row.name;
  const skillLevel = Artifacts.getTemple(id);
  button.getChild('text_num').text = String(skillLevel);
  button.getChild('text_limite').text = TemplateReader.getLanguageById2(Text.FROM_LEVEL, row.needlv);
}

function stateOf(position: number): State {
  if (isUnlocked(position)) return State.OPEN;
  const isNextToUnlock = position === 0 || isUnlocked(position - 1);
  return isNextToUnlock ? State.NEXT : State.LOCKED;
}

const isUnlocked = (position: number) => CharData.lv >= Artifacts.getArtiLvById(ARTIFACTS[position]);

/** Opens the details of an artifact, if it is unlocked. */
export function openArtifact(position: number): void {
  if (isUnlocked(position))
    openPanel(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL, { id: ARTIFACTS[position], idx: position + 1 }, thenGuideDone());
  else prompt(Text.NOT_OPEN_YET);
}
