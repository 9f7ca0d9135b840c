/** Pictures of the user's own files that are no media of the project: shown as the files are now. */

import { type ComponentProps, useEffect, useState } from 'react';
import { api, assetUrl } from '#window/state/store.ts';

/** The file's address, which is another one once it has changed. */
export function useFileUrl(path: string): string {
  const [modified, setModified] = useState<number>();
  useEffect(() => {
    const look = async () => {
      const [file] = await api.fileStates([path]);
      // One that is gone must not be shown from a cache.
      setModified(file?.modified ?? 0);
    };
    look();
    addEventListener('focus', look);
    return () => removeEventListener('focus', look);
  }, [path]);
  return assetUrl({ path, modified });
}

export function FileImage({ path, alt, ...rest }: Omit<ComponentProps<'img'>, 'src'> & { path: string }) {
  return <img src={useFileUrl(path)} alt={alt} {...rest} />;
}
