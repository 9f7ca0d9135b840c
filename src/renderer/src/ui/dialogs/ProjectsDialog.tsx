import { FolderOpen, Plus, Trash2 } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import type { ProjectSummary } from '#shared/media.ts';
import { clock } from '#shared/timecode.ts';
import { useT } from '#window/i18n/index.ts';
import { api, openProject, saveNow, set, useStore } from '#window/state/store.ts';
import { IconButton } from '../parts/Button.tsx';
import { Dialog } from '../parts/Dialog.tsx';
import css from './ProjectsDialog.module.css';
import { UnsavedNote } from './UnsavedNote.tsx';

export function ProjectsDialog() {
  const t = useT();
  const openId = useStore((state) => state.project.id);
  const [projects, setProjects] = useState<ProjectSummary[] | null>(null);
  /** The project that was asked for while the open one could not be saved. */
  const [wanted, setWanted] = useState<string | null>(null);

  const list = useCallback(async () => setProjects(await api.listProjects()), []);
  useEffect(() => {
    saveNow()
      .catch(() => {})
      .finally(list);
  }, [list]);

  const open = async (id: string) => {
    const opened = await openProject(id);
    if (!opened) setWanted(id);
  };

  return (
    <Dialog
      icon={FolderOpen}
      tint="#5b8cff"
      title={t('projects')}
      line={t('mhProjects')}
      onClose={() => set({ projectsOpen: false })}
    >
      {wanted && <UnsavedNote onDiscard={() => openProject(wanted, true)} />}
      <div className={css.list}>
        <button type="button" className={css.new} onClick={() => set({ newProjectOpen: true, projectsOpen: false })}>
          <Plus size={16} />
          {t('newProject')}
        </button>
        {projects?.length === 0 && <p className={css.none}>{t('noProjects')}</p>}
        {projects?.map((project) => (
          <div key={project.id} className={css.project} aria-current={project.id === openId}>
            <button type="button" onClick={() => open(project.id)}>
              <b dir="auto">{project.name || t('untitled')}</b>
              <small className="ltr">
                {clock(project.duration)} · {new Date(project.updatedAt).toLocaleString()}
              </small>
            </button>
            {project.id !== openId && (
              <IconButton icon={Trash2} label={t('delete')} onClick={() => api.deleteProject(project.id).then(list)} />
            )}
          </div>
        ))}
      </div>
    </Dialog>
  );
}
