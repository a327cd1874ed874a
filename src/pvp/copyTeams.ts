/** Copies the player's teams, so that he can change them in a window without changing the saved ones. */
export const copyTeams = <Uid>(teams: Record<number, { heros: Uid[] }>): Record<number, { heros: Uid[] }> =>
  Object.fromEntries(Object.entries(teams).map(([team, { heros }]) => [team, { heros: [...heros] }]));
