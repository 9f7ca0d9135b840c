/** How the media bin lists the media: what is in each folder, and what is in none. */

import type { Asset, MediaFolder, Project } from '#shared/project.ts';

type Groups = { folders: { folder: MediaFolder; assets: Asset[] }[]; loose: Asset[] };

export function groupMedia({ assets, mediaFolders = [] }: Pick<Project, 'assets' | 'mediaFolders'>): Groups {
  const folders = mediaFolders.map((folder) => ({ folder, assets: [] as Asset[] }));
  const byId = new Map(folders.map((group) => [group.folder.id, group.assets]));
  const loose: Asset[] = [];
  for (const asset of Object.values(assets)) (byId.get(asset.folder ?? '') ?? loose).push(asset);
  return { folders, loose };
}
