/** Files behind shared links. */

import { sizeText } from '#shared/links.ts';
import type { LinkListing, LinkProblem } from '#shared/media.ts';
import { addLinkFiles, api } from '#window/state/store.ts';
import { type Call, entry, fail, project, r2, type Tools, textsOf } from '../tool.ts';

const PROBLEMS: Record<LinkProblem, string> = {
  private: 'the link is private or needs a sign-in; ask its owner to set it to "anyone with the link can view"',
  'dropbox-folder': "Dropbox folders are not supported yet; use each file's own link",
  unsupported:
    'this kind of link is not supported yet (supported: Google Drive folder or file, Dropbox file, a direct address)',
  empty: 'there is no video, picture or sound in that link',
  'not-a-link': 'that is not a link',
  failed: 'the link could not be opened',
};

async function listingOf(url: unknown, call: Call): Promise<LinkListing & { ok: true }> {
  const asked = api.cloudList(typeof url === 'string' ? url : '');
  const listing = await call.wait(asked.catch((): LinkListing => ({ ok: false, problem: 'failed' })));
  return listing.ok ? listing : fail(PROBLEMS[listing.problem]);
}

export const LINK_TOOLS = {
  async list_link({ url }, call) {
    const { title, provider, files, skipped } = await listingOf(url, call);
    return {
      result: {
        from: title,
        provider,
        files: files.map(({ name, kind, size }) => ({ name, kind, size: sizeText(size) })),
        other_things_left_out: skipped,
      },
      line: `read the link: ${files.length} file(s)`,
    };
  },

  async import_from_link({ url, names }, call) {
    const { title, files } = await listingOf(url, call);
    const wanted = Array.isArray(names) ? new Set(textsOf(names)) : null;
    const chosen = wanted ? files.filter(({ name }) => wanted.has(name)) : files;
    if (!chosen.length)
      fail(`none of those names are in the link; it has: ${files.map(({ name }) => name).join(', ')}`);
    const ids = await call.wait(addLinkFiles(chosen, title));
    if (!ids.length) fail('none of those files could be added');
    return {
      result: {
        media: ids.map((id) => {
          const { name = '', duration = 0, cloud } = entry(project().assets, id) ?? {};
          return { media_id: id, name, duration: r2(duration), downloading: !!cloud?.pending };
        }),
        note: 'they can be put on the timeline now; export waits until the downloads end',
      },
      line: `brought ${ids.length} file(s) from the link`,
    };
  },
} satisfies Tools;
