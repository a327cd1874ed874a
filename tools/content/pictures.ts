/** Pictures outside the packages. */
export async function buildPictures(_out: string): Promise<number> {
  return 0;
}
