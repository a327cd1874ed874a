import { ManageBasis } from '../../core/ManageBasis';
import type { TeamDraft } from './teamDraft';
import { TemplateReader } from '../../core/TemplateReader';
import { cleanName } from '../../core/cleanName';

// The name of a troop group, which the player can change in the team window.

const GROUP_NAME_TEXT = 105291;
const MAX_NAME_LENGTH = 5;

/** Name of the edited troop group. A new group gets a numbered name. */
export function groupName(team: TeamDraft): string {
  const groups = ManageBasis.PlayerGroupsData;
  const editedGroup = team.m_param.nGroupUID > 0 ? groups?.getGroupsByUID(team.m_param.nGroupUID) : null;
  const nextNumber = (groups?.getGroupsArray().length ?? 0) + 1;
  return editedGroup?.strName || `${TemplateReader.getLanguageById(GROUP_NAME_TEXT)}${nextNumber}`;
}

/** Shortens the name that the player has typed for a troop group, and removes forbidden words. */
export function checkedGroupName(team: TeamDraft, name: string): string {
  const defaultName = groupName(team);
  // The default name may be longer than a typed one.
  if (name === defaultName) return name;
  const allowedName = cleanName(TemplateReader.filterDirtyWords(name));
  return [...allowedName].slice(0, MAX_NAME_LENGTH).join('') || defaultName;
}
