/** A personal team and one of a company: where each is read, changed and listed, and what it is called. */
import {
  addCompanyTeam,
  addTeam,
  getCompanyTeam,
  getTeam,
  updateCompanyTeam,
  updateTeam,
} from '#renderer/dashboard/data/teamActions.ts';
import { deleteCompanyTeamUser, deleteTeamUser } from '#renderer/dashboard/data/teamUserActions.ts';

export const TEAM_KINDS = {
  teams: {
    type: 'TEAM',
    isCompany: false,
    read: getTeam,
    add: addTeam,
    update: updateTeam,
    removeUser: deleteTeamUser,
    list: '/teams',
    snippets: '/teams/resources',
    maxMembers: 'maxTeamMembers',
    texts: {
      create: 'teams.createTeam',
      back: 'teams.backToTeams',
      updated: 'teams.teamUpdated',
      added: 'teams.teamAdded',
      memberAdded: 'teams.memberAdded',
      memberRemoved: 'teams.memberRemoved',
      noMembers: 'teams.noOtherMembers',
    },
  },
  company: {
    type: 'COMPANY',
    isCompany: true,
    read: getCompanyTeam,
    add: addCompanyTeam,
    update: updateCompanyTeam,
    removeUser: deleteCompanyTeamUser,
    list: '/company/teams',
    snippets: '/company/resources',
    maxMembers: 'companyMaxTeamMembers',
    texts: {
      create: 'company.createCompanyTeam',
      back: 'company.backToCompanyTeams',
      updated: 'company.teamUpdatedSuccess',
      added: 'company.teamAddedSuccess',
      memberAdded: 'company.memberAddedSuccess',
      memberRemoved: 'company.memberRemovedSuccess',
      noMembers: 'company.noOtherMembersAvailable',
    },
  },
} as const;

export type TeamKind = keyof typeof TEAM_KINDS;
